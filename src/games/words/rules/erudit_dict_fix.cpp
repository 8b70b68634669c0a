/*
 * Searches for the best-scoring way to play nearly the same tiles. Three searches run in turn,
 * each only when the one before found nothing: sliding the whole group, placing a spelled word
 * elsewhere, then leaving out one tile. The first two end in a list of cells, the last in the cell
 * of the tile to remove.
 */
#include "erudit_dict_fix.h"

#include "erudit_solver.h"
#include "texts/interface_text.h"

namespace {

// Strictly greater, so among equal scores the one found first stays.
void keepBetter(std::optional<EruditHint> &best, const std::optional<EruditHint> &other)
{
    if (other && (!best || other->score > best->score))
        best = other;
}

// A failed check carries no words, so a placement that breaks a rule gives nothing here, just like
// one without a known word.
std::optional<EruditHint> moveOf(const EruditBoard &board, const EruditTiles &tiles, const WordList &words)
{
    const auto move = playable(board.check(tiles), words);
    return move ? std::optional(EruditHint{move->word, move->score, tiles}) : std::nullopt;
}

std::optional<EruditHint> bestShift(const EruditBoard &board, const EruditTiles &pending, const WordList &words)
{
    const QRect cells = cellsAround(pending);
    std::optional<EruditHint> best;
    // The limits keep the whole group on the board: on 11 rows, tiles in rows 3 to 5 move by -3 to
    // 5, which takes them from the top row to the bottom one.
    for (int down = -cells.top(); down < board.size() - cells.bottom(); ++down) {
        for (int right = -cells.left(); right < board.size() - cells.right(); ++right) {
            // No shift at all is what the user has already laid.
            if (down == 0 && right == 0)
                continue;
            EruditTiles shifted = pending;
            for (EruditTile &tile : shifted) {
                tile.r += down;
                tile.c += right;
            }
            keepBetter(best, moveOf(board, shifted, words));
        }
    }
    return best;
}

QStringList spelledWords(const EruditBoard &board, EruditTiles pending, const WordList &words)
{
    const EruditPlacementCheck check = board.check(pending);
    QStringList spelled;
    for (const EruditTiles &word : check.words)
        spelled.append(lettersOf(word));
    // A refused placement has no words to read, so the laid letters alone are read along their
    // line.
    if (!check.ok && pending.size() >= 2 && (isInOneRow(pending) || isInOneColumn(pending))) {
        // In one line either the row or the column is constant, so their sum grows in reading
        // order.
        std::ranges::stable_sort(pending, {}, [](const EruditTile &tile) { return tile.r + tile.c; });
        spelled.append(lettersOf(pending));
    }
    spelled.removeIf([&](const QString &word) { return !words.contains(word); });
    return spelled;
}

std::optional<EruditHint> bestOtherPlace(const EruditBoard &board, const EruditTiles &pending, const QStringList &rack,
                                         const WordList &words)
{
    WordPlacer placer(board, rack, words);
    std::optional<EruditHint> best;
    for (const QString &word : spelledWords(board, pending, words))
        keepBetter(best, placer.bestPlace(word));
    return best;
}

std::optional<EruditDictFix> bestWithoutOne(const EruditBoard &board, const EruditTiles &pending, const WordList &words)
{
    std::optional<EruditDictFix> fix;
    // Below zero, so that a move worth 0 is still taken.
    int bestScore = -1;
    for (int i = 0; i < pending.size(); ++i) {
        EruditTiles others = pending;
        const EruditTile removed = others.takeAt(i);
        // With a single tile laid nothing remains, the check fails and there is no fix.
        const auto move = moveOf(board, others, words);
        if (!move || move->score <= bestScore)
            continue;
        bestScore = move->score;
        fix = {fixedText<"eruditFixWithout">().arg(removed.letter, move->word, QString::number(move->score)), {}, removed.cell()};
    }
    return fix;
}

} // namespace

std::optional<EruditDictFix> computeEruditDictFix(const EruditBoard &board, const EruditTiles &pending, const QStringList &rack,
                                                  const WordList &words)
{
    if (pending.isEmpty())
        return std::nullopt;
    std::optional<EruditHint> move = bestShift(board, pending, words);
    if (!move)
        move = bestOtherPlace(board, pending, rack, words);
    if (!move)
        return bestWithoutOne(board, pending, words);

    const QString text = move->tiles.size() == 1 ? fixedText<"eruditFixOnCell">() : fixedText<"eruditFixOnCells">();
    EruditDictFix fix{text.arg(move->word, QString::number(move->score))};
    for (const EruditTile &tile : std::as_const(move->tiles))
        fix.cells.append(tile.cell());
    return fix;
}
