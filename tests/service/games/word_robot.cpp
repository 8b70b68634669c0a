#include "word_robot.h"

#include "nouns.h"

namespace standin {

namespace {

constexpr int longestWord = 6;
constexpr int movesConsidered = 4;                          // more, and nobody would ever beat it

struct Place
{
    int row;
    int column;
    bool isAcross;
};

// Where the word would run through a letter on the board, or through the middle of an empty one.
QList<Place> placesFor(const WordGame &game, const QString &word)
{
    if (game.board().isEmpty())
        return {{game.size() / 2, game.size() / 2 - int(word.size()) / 2, true}};
    QList<Place> places;
    for (const Tile &tile : game.board()) {
        if (const int i = int(word.indexOf(tile.letter[0])); i >= 0)
            places << Place{tile.row, tile.column - i, true} << Place{tile.row - i, tile.column, false};
    }
    return places;
}

// The tiles that the word still needs there; none when it doesn't fit the board or the rack.
QList<Tile> tilesFor(const WordGame &game, Id robot, const QString &word, Place place)
{
    const int down = !place.isAcross, across = place.isAcross, length = int(word.size());
    const int start = place.isAcross ? place.column : place.row;
    if (start < 0 || start + length > game.size() || game.tileAt(place.row - down, place.column - across)
        || game.tileAt(place.row + down * length, place.column + across * length))
        return {};
    QStringList rack = game.rack(robot);
    QList<Tile> tiles;
    for (int i = 0; i < length; ++i) {
        Tile wanted{place.row + down * i, place.column + across * i, word.mid(i, 1), false, robot};
        if (const Tile *known = game.tileAt(wanted.row, wanted.column)) {
            if (known->letter != wanted.letter)
                return {};
            continue;
        }
        wanted.isBlank = !rack.removeOne(wanted.letter);
        if (wanted.isBlank && !rack.removeOne("*"))
            return {};
        tiles << wanted;
    }
    return tiles;
}

// The rack has all of its letters but one, which the board may give.
bool isWithinReach(const QString &word, QString rack)
{
    int lacking = 0;
    for (const QChar letter : word) {
        if (const qsizetype found = rack.indexOf(letter); found >= 0)
            rack.remove(found, 1);
        else
            ++lacking;
    }
    return lacking <= 1 + rack.count('*');
}

}

void playAsRobot(WordGame &game, Id robot)
{
    const QStringList &words = nouns();
    const QString rack = game.rack(robot).join(QString());
    const size_t first = qHash(rack);
    QList<Tile> best;
    int bestScore = 0, considered = 0;
    for (qsizetype i = 0; i < words.size() && considered < movesConsidered; ++i) {
        const QString &word = words[(first % words.size() + i) % words.size()];
        if (word.size() > longestWord || !isWithinReach(word, rack))
            continue;
        for (const Place place : placesFor(game, word)) {
            const QList<Tile> tiles = tilesFor(game, robot, word, place);
            if (tiles.isEmpty())
                continue;
            try {
                const int score = game.judge(robot, tiles).total;
                ++considered;
                if (score > bestScore) {
                    bestScore = score;
                    best = tiles;
                }
            } catch (const Refusal &) {
                continue;                                   // a test has struck the word off
            }
        }
    }
    if (best.isEmpty())
        game.pass(robot);
    else
        game.play(robot, best);
}

}
