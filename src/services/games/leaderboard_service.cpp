/*
 * Fetches the table for one type of game and turns its answer into entries for friends, others and
 * the player.
 */
#include "leaderboard_service.h"

#include "game_answer.h"
#include "services/transport/api_service.h"
#include "utils/json.h"

using gameAnswer::number;

LeaderboardEntry LeaderboardEntry::fromJson(const QJsonObject &json)
{
    LeaderboardEntry entry{User::fromJson(json["user"].toObject())};
    entry.wins = number(json["wins"]).value_or(0);
    entry.losses = number(json["losses"]).value_or(0);
    // Without a total of its own the entry adds up the two counts, so they must be read first: 3
    // wins and 2 losses give 5 games.
    entry.games = number(json["games"]).value_or(entry.wins + entry.losses);
    entry.rank = number(json["rank"]);
    return entry;
}

QCoro::Task<LeaderboardData> LeaderboardService::fetch(QString type)
{
    QJsonValue answer;
    try {
        answer = co_await m_api.get(QStringLiteral("/games/leaderboard?type=") + type);
    } catch (const ApiException &error) {
        // Only a 404 gets its own exception, so that callers can tell a missing table from other
        // failures.
        if (error.status == 404)
            throw LeaderboardUnavailable();
        throw;
    }
    if (!answer.isObject())
        throw JsonError(QStringLiteral("The answer is no object"));
    LeaderboardData data{json::allRecords<LeaderboardEntry>(answer["friends"]), json::allRecords<LeaderboardEntry>(answer["others"]), {}};
    if (const auto me = json::object(answer["me"]))
        data.me = LeaderboardEntry::fromJson(*me);
    co_return data;
}
