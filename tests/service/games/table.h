#pragma once

#include "service/http/answer.h"
#include "service/http/request.h"

namespace standin {

// One game at its table: whose turn it is, who is still in it, and who has won.
class Table
{
public:
    explicit Table(const QList<Id> &players) : m_players(players), m_left(players) {}
    virtual ~Table() = default;

    virtual QJsonObject state(Id viewer) const = 0;         // the keys that only this game has
    virtual QJsonObject playerState(Id player) const = 0;
    virtual bool isReady() const { return true; }           // once everybody has accepted

    Id turn() const { return m_turn; }
    Id winner() const { return m_winner; }
    bool isOver() const { return m_isOver; }
    const QList<Id> &players() const { return m_players; }
    bool isLeft(Id player) const { return m_left.contains(player); }

    // Before the beginning: the game is for the others alone.
    virtual void dismiss(Id player)
    {
        m_players.removeAll(player);
        m_left.removeAll(player);
    }

    void begin() { m_turn = m_left.first(); }

    void leave(Id player)
    {
        if (m_isOver)
            return;
        if (m_turn == player)
            passTurn();
        m_left.removeAll(player);
        if (m_left.size() == 1)
            end(m_left.first());
    }

protected:
    void checkTurn(Id player) const
    {
        if (m_isOver || m_turn == 0)
            throw Refusal(422, "game_not_active");
        if (!m_players.contains(player))
            throw Refusal(422, "not_a_player");
        if (m_turn != player)
            throw Refusal(422, "not_your_turn");
    }

    void passTurn() { m_turn = m_left[(m_left.indexOf(m_turn) + 1) % m_left.size()]; }

    void end(Id winner)
    {
        m_isOver = true;
        m_winner = winner;
        m_turn = 0;
    }

private:
    QList<Id> m_players;                                    // in the order of joining
    QList<Id> m_left;
    Id m_turn = 0;                                          // 0 = not begun, or over
    Id m_winner = 0;
    bool m_isOver = false;
};

}
