#pragma once

#include "models/user.h"

#include <QCoroTask>

class ApiService;

struct LeaderboardEntry
{
    User user;
    qint64 wins = 0;
    qint64 losses = 0;
    qint64 games = 0;
    std::optional<qint64> rank;

    static LeaderboardEntry fromJson(const QJsonObject &json);      // throws JsonError without a user
    double winRate() const { return games > 0 ? double(wins) / double(games) : 0; }
};

struct LeaderboardData
{
    QList<LeaderboardEntry> friends;
    QList<LeaderboardEntry> others;
    std::optional<LeaderboardEntry> me;

    bool isEmpty() const { return friends.isEmpty() && others.isEmpty() && !me; }
};

// The service doesn't keep the table yet.
class LeaderboardUnavailable : public std::runtime_error
{
public:
    LeaderboardUnavailable() : std::runtime_error("no leaderboard yet") {}
};

// The players of one type of game by their wins.
class LeaderboardService
{
public:
    explicit LeaderboardService(ApiService &api) : m_api(api) {}

    // Throws LeaderboardUnavailable, JsonError, and what ApiService throws.
    QCoro::Task<LeaderboardData> fetch(QString type);

private:
    ApiService &m_api;
};
