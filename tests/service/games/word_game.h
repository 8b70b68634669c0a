/*
 * Declares the word game and the tile that boards, moves and JSON records share. A move is a list
 * of tiles that judge() can try out without consequences, as it is const, and that play() carries
 * out. Whose turn it is and who is still in come from Table.
 */
#pragma once

#include "table.h"

#include <QRandomGenerator>

#include <functional>
#include <map>

namespace standin {

// For a blank, letter holds the letter it stands for; in racks and bag a blank is "*".
struct Tile
{
    int row = 0;
    int column = 0;
    QString letter;
    bool isBlank = false;
    Id by = 0;
};

// Words on a board of letters.
class WordGame : public Table
{
public:
    using Judge = std::function<bool(const QString &word)>;
    WordGame(const QList<Id> &players, Judge isKnown, quint32 seed = QRandomGenerator::global()->generate());

    struct Verdict
    {
        QJsonArray words;                                   // {"word", "score"}
        int total = 0;
    };
    Verdict judge(Id player, const QList<Tile> &tiles) const;       // refuses with the code of the broken rule
    void play(Id player, const QList<Tile> &tiles);
    void exchange(Id player, const QStringList &letters);
    void pass(Id player);
    void noteSurrender(Id player);                                  // before they leave
    void checkHint(Id player) const { checkTurn(player); }

    // For tests that want a certain position
    void deal(Id player, const QString &letters);
    // Keeps the front of the bag, while refill() draws from its end.
    void shrinkBag(int count) { m_bag = m_bag.mid(0, count); }

    QStringList rack(Id player) const { return m_racks.at(player); }
    const Tile *tileAt(int row, int column) const;
    const QList<Tile> &board() const { return m_board; }
    int size() const { return m_size; }
    QJsonArray moves() const { return m_moves; }

    void dismiss(Id player) override;
    QJsonObject state(Id viewer) const override;
    QJsonObject playerState(Id player) const override;

private:
    QList<Tile> wordThrough(const Tile &tile, bool isAcross, const QList<Tile> &laid) const;
    int score(const QList<Tile> &word) const;
    void refill(Id player);
    void finishTurn(Id player, const QString &action, const Verdict &verdict);
    void endByScore();
    // The racks are filled in the constructor but stay hidden until begin() sets a turn. When the
    // game is over the turn is 0 again, and the logged moves keep the racks visible.
    bool isDealt() const { return turn() != 0 || !m_moves.isEmpty(); }

    int m_size;
    Judge m_isKnown;
    QRandomGenerator m_chance;
    QList<Tile> m_board;
    QStringList m_bag;
    std::map<Id, QStringList> m_racks;
    std::map<Id, int> m_scores;
    QJsonArray m_moves;
    // Set by play() alone, so it outlasts passes and exchanges.
    QJsonObject m_lastMove;
    int m_passes = 0;
};

QJsonArray tileRecords(const QList<Tile> &tiles);
QList<Tile> readTiles(const QJsonArray &records, Id by);

}
