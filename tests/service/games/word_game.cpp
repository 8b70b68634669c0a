/*
 * Runs a word game with letter tiles, from the shuffled bag to the final score. play() checks the
 * turn, lets judge() test and score the move without changing anything, and only then moves the
 * tiles from rack to board. play(), exchange() and pass() all close with finishTurn(), which logs
 * the move and hands on the turn. The game ends by score when a rack stays empty after refilling,
 * or when too many passes follow each other.
 */
#include "word_game.h"

#include <algorithm>

namespace standin {

namespace {

// values and amounts follow the order of this string: В has index 2, so it is worth 1 and goes
// into the bag 4 times.
const QString alphabet = "АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ";
const QList<int> values{1, 3, 1, 3, 2, 1, 5, 5, 1, 4, 2, 2, 2, 1, 1, 2, 1, 1, 1, 2, 10, 5, 5, 5, 8, 10, 10, 4, 3, 8, 8, 3};
const QList<int> amounts{8, 2, 4, 2, 4, 8, 1, 2, 5, 1, 4, 4, 3, 5, 10, 4, 5, 5, 5, 4, 1, 1, 1, 1, 1, 1, 1, 2, 2, 1, 1, 2};
const int rackSize = 7;

struct Premium
{
    int word = 1;
    int letter = 1;
};

// The board is symmetric, so a square is folded onto one eighth of it: distances to the nearer
// edges, the smaller first. On a board of 15, row 13 and column 9 fold to (1, 5), which triples
// the letter. Sizes without an entry in boards make at() throw.
Premium premium(int size, int row, int column)
{
    using Places = QList<std::pair<int, int>>;
    struct Squares { Places word3, word2, letter3, letter2; };
    static const std::map<int, Squares> boards{
        {15, {{{0, 0}, {0, 7}}, {{1, 1}, {2, 2}, {3, 3}, {4, 4}}, {{1, 5}, {5, 5}}, {{0, 3}, {2, 6}, {3, 7}, {6, 6}}}},
        {13, {{{0, 0}, {0, 6}}, {{1, 1}, {2, 2}, {3, 3}}, {{1, 4}, {5, 5}}, {{0, 3}, {2, 5}, {4, 6}}}},
        {11, {{{0, 0}, {0, 5}}, {{1, 1}, {2, 2}, {3, 3}}, {{1, 4}}, {{0, 3}, {2, 5}, {4, 4}}}}};
    const int r = qMin(row, size - 1 - row), c = qMin(column, size - 1 - column), middle = size / 2;
    const std::pair<int, int> place = std::minmax(r, c);
    const Squares &board = boards.at(size);
    if ((row == middle && column == middle) || board.word2.contains(place))
        return {2, 1};
    return {board.word3.contains(place) ? 3 : 1, board.letter3.contains(place) ? 3 : board.letter2.contains(place) ? 2 : 1};
}

QString textOf(const QList<Tile> &word)
{
    QString text;
    for (const Tile &tile : word)
        text += tile.letter;
    return text;
}

}

QJsonArray tileRecords(const QList<Tile> &tiles)
{
    QJsonArray list;
    for (const Tile &tile : tiles)
        list << QJsonObject{{"r", tile.row}, {"c", tile.column}, {"letter", tile.letter}, {"blank", tile.isBlank}, {"by", tile.by}};
    return list;
}

// A missing row or column becomes -1, which judge() refuses as out of the board. Ё turns into Е
// because the alphabet has no Ё.
QList<Tile> readTiles(const QJsonArray &records, Id by)
{
    QList<Tile> tiles;
    for (const QJsonValue r : records)
        tiles << Tile{r["r"].toInt(-1), r["c"].toInt(-1), r["letter"].toString().toUpper().replace(u'Ё', u'Е'), r["blank"].toBool(), by};
    return tiles;
}

// The size follows from the number of players here and stays, even if dismiss() removes one later.
// The same players and seed give the same racks.
WordGame::WordGame(const QList<Id> &players, Judge isKnown, quint32 seed)
    : Table(players), m_size(players.size() <= 2 ? 11 : players.size() == 3 ? 13 : 15), m_isKnown(std::move(isKnown)), m_chance(seed)
{
    for (int i = 0; i < alphabet.size(); ++i)
        m_bag << QStringList(amounts[i], QString(alphabet[i]));
    m_bag << "*" << "*";
    std::shuffle(m_bag.begin(), m_bag.end(), m_chance);
    for (const Id player : players) {
        m_scores[player] = 0;
        refill(player);
    }
}

void WordGame::refill(Id player)
{
    QStringList &rack = m_racks[player];
    while (rack.size() < rackSize && !m_bag.isEmpty())
        rack << m_bag.takeLast();
}

// The pointer leads into m_board and is good only until tiles are added there.
const Tile *WordGame::tileAt(int row, int column) const
{
    const auto found = std::find_if(m_board.begin(), m_board.end(), [=](auto &t) { return t.row == row && t.column == column; });
    return found == m_board.end() ? nullptr : &*found;
}

// Reads the line as if the laid tiles were already on the board. It steps back to the first tile
// without a gap before it, then forward to the next gap; with tiles at columns 3 and 4 and a new
// one at 5, first becomes -2.
QList<Tile> WordGame::wordThrough(const Tile &tile, bool isAcross, const QList<Tile> &laid) const
{
    const auto at = [&](int step) -> const Tile * {
        const int row = tile.row + (isAcross ? 0 : step), column = tile.column + (isAcross ? step : 0);
        for (const Tile &other : laid) {
            if (other.row == row && other.column == column)
                return &other;
        }
        return tileAt(row, column);
    };
    int first = 0;
    while (at(first - 1))
        --first;
    QList<Tile> word;
    for (int step = first; at(step); ++step)
        word << *at(step);
    return word;
}

int WordGame::score(const QList<Tile> &word) const
{
    int sum = 0, factor = 1;
    for (const Tile &tile : word) {
        const Premium square = premium(m_size, tile.row, tile.column);
        // A blank counts 1 whatever its letter and square, though the word factor of its square
        // still applies. Squares under older tiles count again as well.
        sum += tile.isBlank ? 1 : values[alphabet.indexOf(tile.letter)] * square.letter;
        factor *= square.word;
    }
    return sum * factor;
}

WordGame::Verdict WordGame::judge(Id player, const QList<Tile> &tiles) const
{
    const auto refuse = [](const QString &code) { throw Refusal(422, code, {{"code", code}}); };
    if (tiles.isEmpty())
        refuse("empty_move");
    if (tiles.size() > rackSize)
        refuse("too_many_tiles");
    // A copy to cross tiles off, so that two equal letters in a move need two such tiles in the
    // rack.
    QStringList rack = m_racks.at(player);
    bool isAcross = true, isDown = true, isMiddle = false;
    for (int i = 0; i < tiles.size(); ++i) {
        const Tile &tile = tiles[i];
        if (tile.row < 0 || tile.column < 0 || tile.row >= m_size || tile.column >= m_size)
            refuse("out_of_board");
        if (tile.letter.size() != 1 || !alphabet.contains(tile.letter))
            refuse("bad_letter");
        if (tileAt(tile.row, tile.column))
            refuse("cell_occupied");
        for (int j = 0; j < i; ++j) {
            if (tiles[j].row == tile.row && tiles[j].column == tile.column)
                refuse("duplicate_cell");
        }
        if (!rack.removeOne(tile.isBlank ? "*" : tile.letter))
            refuse("tiles_not_in_rack");
        isAcross &= tile.row == tiles[0].row;
        isDown &= tile.column == tiles[0].column;
        isMiddle |= tile.row == m_size / 2 && tile.column == m_size / 2;
    }
    if (!isAcross && !isDown)
        refuse("not_in_line");
    if (m_board.isEmpty() && !isMiddle)
        refuse("first_move_must_cross_center");

    QList<QList<Tile>> words;
    // Several tiles are read only along their own line, and words that arise across it are not
    // looked at. A single tile is read both ways.
    for (const bool direction : {true, false}) {
        if (tiles.size() > 1 && direction != isAcross)
            continue;
        const QList<Tile> word = wordThrough(tiles[0], direction, tiles);
        if (word.size() > 1)
            words << word;
    }
    if (words.isEmpty())
        refuse(m_board.isEmpty() ? "word_too_short" : "move_must_intersect");
    // words[0] runs through the first tile up to a gap, so a laid tile that is not in it lies
    // beyond that gap.
    if (tiles.size() > 1 && std::any_of(tiles.begin(), tiles.end(), [&](const Tile &tile) {
            return std::none_of(words[0].begin(), words[0].end(), [&](auto &t) { return t.row == tile.row && t.column == tile.column; });
        }))
        refuse("gap_in_word");
    // A word no longer than the number of laid tiles contains no older tile.
    if (!m_board.isEmpty() && tiles.size() > 1 && words[0].size() == tiles.size())
        refuse("move_must_intersect");

    Verdict verdict;
    for (const QList<Tile> &word : words) {
        const QString text = textOf(word);
        // Unknown words add nothing. The move is refused only when none is known, so a single tile
        // passes with one known word out of two.
        if (!m_isKnown(text))
            continue;
        verdict.words << QJsonObject{{"word", text}, {"score", score(word)}};
        verdict.total += score(word);
    }
    if (verdict.words.isEmpty())
        throw Refusal(422, "word_not_in_dictionary", {{"code", "word_not_in_dictionary"}, {"rejected_word", textOf(words[0])}});
    verdict.total += tiles.size() == rackSize ? 50 : 0;
    return verdict;
}

void WordGame::play(Id player, const QList<Tile> &tiles)
{
    checkTurn(player);
    const Verdict verdict = judge(player, tiles);
    m_board << tiles;
    for (const Tile &tile : tiles)
        m_racks[player].removeOne(tile.isBlank ? "*" : tile.letter);
    m_scores[player] += verdict.total;
    m_passes = 0;
    m_lastMove = {{"user_id", player}, {"words", verdict.words}, {"tiles", tileRecords(tiles)}};
    refill(player);
    // Must come before endByScore(): end() sets the turn to 0, and a passTurn() after that would
    // give the turn to the first player left.
    finishTurn(player, "place", verdict);
    if (m_racks[player].isEmpty())
        endByScore();
}

void WordGame::exchange(Id player, const QStringList &letters)
{
    checkTurn(player);
    if (m_bag.size() < rackSize)
        throw Refusal(422, "bag_too_small");
    QStringList rack = m_racks[player];
    for (const QString &letter : letters) {
        if (!rack.removeOne(letter))
            throw Refusal(422, "tiles_not_in_rack");
    }
    m_racks[player] = rack;
    // Drawn before the old letters go back, so that the player can't get the same tiles again.
    refill(player);
    m_bag << letters;
    std::shuffle(m_bag.begin(), m_bag.end(), m_chance);
    m_passes = 0;
    finishTurn(player, "exchange", {});
}

void WordGame::pass(Id player)
{
    checkTurn(player);
    ++m_passes;
    finishTurn(player, "pass", {});
    // players() still counts those who left during the game: with three at the start it takes six
    // passes in a row.
    if (m_passes >= 2 * players().size())
        endByScore();
}

void WordGame::noteSurrender(Id player)
{
    // Once leave() has run, isLeft() is false and nothing would be logged.
    if (turn() != 0 && isLeft(player))
        m_moves << QJsonObject{{"user_id", player}, {"action", "surrender"}};
}

void WordGame::dismiss(Id player)
{
    Table::dismiss(player);
    m_bag << m_racks[player];
    std::shuffle(m_bag.begin(), m_bag.end(), m_chance);
    m_racks.erase(player);
    m_scores.erase(player);
}

void WordGame::deal(Id player, const QString &letters)
{
    m_racks[player] = letters.split(QString(), Qt::SkipEmptyParts);
}

void WordGame::finishTurn(Id player, const QString &action, const Verdict &verdict)
{
    m_moves << QJsonObject{{"user_id", player}, {"action", action}, {"words", verdict.words}, {"total", verdict.total}};
    passTurn();
}

void WordGame::endByScore()
{
    QList<std::pair<int, Id>> places;
    for (const auto &[player, score] : m_scores) {
        if (isLeft(player))
            places.append({score, player});
    }
    std::sort(places.rbegin(), places.rend());
    // A tie at the top, such as 40, 40, 12, has no winner and gives 0. Two players must still be
    // in the game; leave() ends it when one is left.
    end(places[0].first == places[1].first ? 0 : places[0].second);
}

QJsonObject WordGame::state(Id viewer) const
{
    const auto rack = m_racks.find(viewer);
    return {{"board", tileRecords(m_board)}, {"board_size", m_size}, {"bag_count", m_bag.size()}, {"pass_streak", m_passes},
            {"my_rack", rack == m_racks.end() || !isDealt() ? QJsonArray() : QJsonArray::fromStringList(rack->second)},
            {"last_move", m_lastMove.isEmpty() ? QJsonValue() : m_lastMove}};
}

QJsonObject WordGame::playerState(Id player) const
{
    return {{"score", m_scores.at(player)}, {"rack_count", isDealt() ? m_racks.at(player).size() : 0}};
}

}
