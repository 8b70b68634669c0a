#pragma once

#include <QtGlobal>

#include <optional>

class SessionProviders;

// The program's state of games.
struct Games
{
    explicit Games(SessionProviders &all);

    std::optional<qint64> myUserId() const;

    class AuthProvider &auth;
    class GameEvents &events;
    class SeaBattleService &seaBattle;                      // also the calls that both games share
    class SeaBattleTracker &tracker;
    class GameTurnCache &turns;
    class LeaderboardService &leaderboard;

    // The word game
    class EruditService &erudit;
    class EruditDictionary &dictionary;
    class HintPayments &hintPayments;
    class Chiptune &chiptune;
};
