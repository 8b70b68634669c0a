/*
 * Checks placements against the rules of the board, collects the words they form and scores them
 * with premium squares. EruditBoard indexes its tiles by cell once; check() asks brokenRule()
 * first and reads words only from a placement that passes. It doesn't ask whether words are known:
 * playable() does that afterwards, from the finished check.
 */
#include "erudit_rules.h"

#include "models/games/word_list.h"
#include "texts/interface_text.h"

#include <span>

namespace {

using enum EruditPremium;

// A board is alike in its four quarters and about their diagonals: one eighth of it says all.
struct Square
{
    // Steps from the nearest edges, the smaller first; an entry the other way round would never
    // match.
    int smaller;
    int larger;
    EruditPremium kind;
};
// An entry stands for up to eight squares: {0, 7} covers the middles of the four sides, {2, 6} all
// eight mirror images.
constexpr Square squaresOf15[] = {{0, 0, tw}, {0, 7, tw}, {1, 1, dw}, {2, 2, dw}, {3, 3, dw}, {4, 4, dw},
                                  {1, 5, tl}, {5, 5, tl}, {0, 3, dl}, {2, 6, dl}, {3, 7, dl}, {6, 6, dl}};
constexpr Square squaresOf13[] = {{0, 0, tw}, {0, 6, tw}, {1, 1, dw}, {2, 2, dw}, {3, 3, dw},
                                  {1, 4, tl}, {5, 5, tl}, {0, 3, dl}, {2, 5, dl}, {4, 6, dl}};
constexpr Square squaresOf11[] = {{0, 0, tw}, {0, 5, tw}, {1, 1, dw}, {2, 2, dw}, {3, 3, dw},
                                  {1, 4, tl}, {0, 3, dl}, {2, 5, dl}, {4, 4, dl}};

// Any size but 11 and 13 gets the squares of 15.
std::span<const Square> squaresOf(int size)
{
    if (size == 11)
        return squaresOf11;
    if (size == 13)
        return squaresOf13;
    return squaresOf15;
}

EruditPlacementCheck failed(const QString &error)
{
    return {.error = error};
}

} // namespace

EruditPremium premiumAt(int row, int column, int size)
{
    const int middle = (size - 1) / 2;
    // Folds the cell into the top left quarter: on 11, row 9 and column 6 become 1 and 4, which is
    // a tl square.
    const int r = row > middle ? size - 1 - row : row;
    const int c = column > middle ? size - 1 - column : column;
    if (r == middle && c == middle)
        return star;
    const auto [smaller, larger] = std::minmax(r, c);
    for (const Square &square : squaresOf(size)) {
        if (square.smaller == smaller && square.larger == larger)
            return square.kind;
    }
    return none;
}

// Tiles beyond the edge get no index, so at() never finds them; of two on one cell the later one
// is found.
EruditBoard::EruditBoard(const EruditTiles &tiles, int size) : m_tiles(tiles), m_size(size), m_indices(size_t(size * size), -1)
{
    for (int i = 0; i < tiles.size(); ++i) {
        if (contains(tiles[i].cell()))
            m_indices[size_t(tiles[i].r * size + tiles[i].c)] = i;
    }
}

const EruditTile *EruditBoard::at(EruditCell cell) const
{
    const int index = contains(cell) ? m_indices[size_t(cell.r * m_size + cell.c)] : -1;
    return index < 0 ? nullptr : &m_tiles[index];
}

// Sees the board as if the placed tiles already lay on it.
const EruditTile *EruditBoard::at(EruditCell cell, const EruditTiles &placed) const
{
    for (const EruditTile &tile : placed) {
        if (tile.r == cell.r && tile.c == cell.c)
            return &tile;
    }
    return at(cell);
}

EruditPlacementCheck EruditBoard::check(const EruditTiles &placed) const
{
    // Null, not just empty, means that no rule is broken.
    if (const QString error = brokenRule(placed); !error.isNull())
        return failed(error);

    // Words that cross the main one count only where a single tile makes both.
    EruditPlacementCheck check{.ok = true};
    // A single tile counts as being in one row, so its run across is read here and its run down
    // next.
    check.words.append(runThrough(placed[0].cell(), isInOneRow(placed), placed));
    if (placed.size() == 1)
        check.words.append(runThrough(placed[0].cell(), false, placed));
    // A run of one letter is no word. Dropping these first also makes words[0] below a real word.
    check.words.removeIf([](const EruditTiles &run) { return run.size() < 2; });
    if (check.words.isEmpty())
        return failed(fixedText<"eruditOneLetter">());
    // The main word must take in a tile that was there before: three placed tiles in a run of
    // three only lie alongside. A single tile passes, as its word has at least two letters.
    if (!isEmpty() && check.words[0].size() == placed.size())
        return failed(fixedText<"eruditMustCross">());

    // The bonus for laying a full rack is added once and isn't multiplied by word premiums.
    check.total = check.bonus = placed.size() == eruditRackSize ? 50 : 0;
    for (const EruditTiles &word : std::as_const(check.words)) {
        check.wordScores.append(scoreOf(word));
        check.total += check.wordScores.last();
    }
    return check;
}

// The order matters: later tests rely on there being tiles, on free cells of the board, and
// hasGap() on a single line.
QString EruditBoard::brokenRule(const EruditTiles &placed) const
{
    if (placed.isEmpty())
        return fixedText<"eruditNoTiles">();
    for (const EruditTile &tile : placed) {
        if (!contains(tile.cell()))
            return fixedText<"eruditOffBoard">();
        if (at(tile.cell()))
            return fixedText<"eruditCellTaken">();
    }
    // at() returns the first placed tile on a cell, so a second one there finds an address that
    // isn't its own.
    if (std::ranges::any_of(placed, [&](const EruditTile &tile) { return at(tile.cell(), placed) != &tile; }))
        return fixedText<"eruditOneCell">();
    if (!isInOneRow(placed) && !isInOneColumn(placed))
        return fixedText<"eruditNotInLine">();
    if (hasGap(placed))
        return fixedText<"eruditGap">();
    if (isEmpty())
        return at(centre(), placed) ? QString() : fixedText<"eruditMissesCentre">();
    // Only tiles already on the board count; the placed ones would touch each other.
    const bool isTouching = std::ranges::any_of(placed, [this](const EruditTile &tile) { return touches(tile.cell()); });
    return isTouching ? QString() : fixedText<"eruditMustTouch">();
}

bool EruditBoard::hasGap(const EruditTiles &placed) const
{
    const QRect line = cellsAround(placed);
    for (int r = line.top(); r <= line.bottom(); ++r) {
        for (int c = line.left(); c <= line.right(); ++c) {
            // Tiles on the board fill the line too: columns 3 and 5 are fine when 4 is taken.
            if (!at({r, c}, placed))
                return true;
        }
    }
    return false;
}

bool EruditBoard::touches(EruditCell cell) const
{
    const auto [r, c] = cell;
    return at({r - 1, c}) || at({r + 1, c}) || at({r, c - 1}) || at({r, c + 1});
}

EruditTiles EruditBoard::runThrough(EruditCell cell, bool isAcross, const EruditTiles &placed) const
{
    const auto tileAt = [&](int step) { return at(isAcross ? EruditCell{cell.r, cell.c + step} : EruditCell{cell.r + step, cell.c}, placed); };
    int step = 0;
    // Goes back to the start of the run, then collects forward; a free cell or the edge ends both
    // walks. The given cell must hold a tile.
    while (tileAt(step - 1))
        --step;
    EruditTiles run;
    while (const EruditTile *tile = tileAt(step++))
        run.append(*tile);
    return run;
}

// Premiums count under every tile of the word, however long it has lain there.
int EruditBoard::scoreOf(const EruditTiles &word) const
{
    int sum = 0, factor = 1;
    for (const EruditTile &tile : word) {
        const EruditPremium kind = premiumAt(tile.r, tile.c, m_size);
        // A blank gains nothing from letter premiums, but word premiums under it still count. Word
        // factors multiply, so two doubled squares give 4: values 2, 3 and 1 with the first on dl
        // and another on dw make (4 + 3 + 1) * 2 = 16.
        sum += tile.value() * (tile.blank ? 1 : kind == dl ? 2 : kind == tl ? 3 : 1);
        factor *= kind == dw || kind == star ? 2 : kind == tw ? 3 : 1;
    }
    return sum * factor;
}

EruditPlacementCheck checkPlacement(const EruditTiles &board, const EruditTiles &placed, int size)
{
    return EruditBoard(board, size).check(placed);
}

std::optional<EruditPlayable> playable(const EruditPlacementCheck &check, const WordList &words)
{
    std::optional<EruditPlayable> found;
    for (int i = 0; i < check.words.size(); ++i) {
        const QString word = lettersOf(check.words[i]);
        if (!words.contains(word))
            continue;
        // The bonus comes in with the first known word, so it counts once, and not at all when no
        // word is known.
        if (!found)
            found = {check.bonus, word};
        found->score += check.wordScores[i];
    }
    return found;
}

// Gaps don't matter, and a single tile is in one row and in one column at once.
bool isInOneRow(const EruditTiles &tiles)
{
    return cellsAround(tiles).height() == 1;
}

bool isInOneColumn(const EruditTiles &tiles)
{
    return cellsAround(tiles).width() == 1;
}

QRect cellsAround(const EruditTiles &tiles)
{
    // Starts empty, and uniting with an empty rectangle gives the other one. Without tiles it
    // stays empty, which is neither a row nor a column.
    QRect cells;
    for (const EruditTile &tile : tiles)
        cells |= QRect(tile.c, tile.r, 1, 1);
    return cells;
}
