#pragma once

#include "services/account/account_part.h"
#include "services/games/game_event.h"
#include "utils/clock.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QSet>

class SeaBattleService;

// Whose move it is in games that the user doesn't play. However often it is asked, the service is asked about a game
// once in 30 seconds, and after each move.
class GameTurnCache : public QObject, public AccountPart
{
    Q_OBJECT
public:
    explicit GameTurnCache(SeaBattleService &service) : m_service(service) {}

    std::optional<qint64> turnFor(qint64 gameId);       // what is known now; `changed` follows when that was old
    void onGameEvent(const GameEvent &event);
    void forgetAccount() override;

signals:
    void changed();

private:
    QCoro::Task<> fetch(qint64 gameId);

    struct Entry
    {
        std::optional<qint64> userId;
        milliseconds fetchedAt{0};
    };

    SeaBattleService &m_service;
    QHash<qint64, Entry> m_turns;
    QSet<qint64> m_inFlight;
    QSet<qint64> m_overtaken;                           // of these: a move was made since they were asked for
    Turns m_accounts;
};
