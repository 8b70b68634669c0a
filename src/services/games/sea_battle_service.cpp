/*
 * Sends the requests of the sea battle, and those that serve both games, through ApiService. Lists
 * of games go through runningGamesAt, which fetches a path, takes certain statuses to mean "no
 * games" and has runningGamesIn drop the games that are over. The other calls go straight to
 * ApiService and either check that an object came back or drop the answer. No state is kept
 * between calls.
 */
#include "sea_battle_service.h"

#include "game_answer.h"
#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"
#include "utils/json.h"

namespace {

QString gamePath(qint64 gameId, const char *action = "")
{
    return QStringLiteral("/games/%1").arg(gameId) + QLatin1String(action);
}

QString chatPath(qint64 chatId)
{
    return QStringLiteral("/chats/%1/games").arg(chatId);
}

// A game without a status stays in the list, since isOver knows only "finished" and "cancelled".
QList<QJsonObject> runningGamesIn(const QJsonValue &answer)
{
    // A single object under "game" is taken before the list, and "games" is then not looked at.
    QList<QJsonObject> games = answer["game"].isObject() ? QList{answer["game"].toObject()}
                                                         : json::objects(json::listIn(answer, {"games"}).value_or(QJsonArray()));
    games.removeIf([](const QJsonObject &game) { return gameAnswer::isOver(game["status"].toString()); });
    return games;
}

} // namespace

QCoro::Task<QJsonObject> SeaBattleService::getState(qint64 gameId)
{
    return requiredObjectOf(m_api.get(gamePath(gameId)));
}

QCoro::Task<QList<QJsonObject>> SeaBattleService::myGames()
{
    return runningGamesAt(QStringLiteral("/games/mine"), {404});
}

QCoro::Task<std::optional<QJsonObject>> SeaBattleService::activeGameForChat(qint64 chatId)
{
    const QList<int> unknown{404}, unknownOrUnfiltered{404, 422};
    // The plain request comes first. If it is refused with 404 or 422, or holds no running game,
    // the same path is asked again with a filter. There a 422 is no longer expected and is thrown.
    QList<QJsonObject> games = co_await runningGamesAt(chatPath(chatId), unknownOrUnfiltered);
    if (games.isEmpty())
        games = co_await runningGamesAt(chatPath(chatId) + QStringLiteral("?status=active"), unknown);
    co_return games.isEmpty() ? std::nullopt : std::optional(games.first());
}

// The path and the statuses are taken by value because myGames returns this task without awaiting
// it: its temporaries are gone when the coroutine resumes, while the copies live in the
// coroutine's own frame.
QCoro::Task<QList<QJsonObject>> SeaBattleService::runningGamesAt(QString path, QList<int> statusesForNone)
{
    try {
        co_return runningGamesIn(co_await m_api.get(path));
    } catch (const ApiException &error) {
        // A missing status becomes 0, which neither caller lists, so such a failure is thrown on.
        if (!statusesForNone.contains(error.status.value_or(0)))
            throw;
    }
    co_return {};
}

QCoro::Task<> SeaBattleService::accept(qint64 gameId)
{
    co_await m_api.post(gamePath(gameId, "/accept"));
}

QCoro::Task<> SeaBattleService::surrender(qint64 gameId)
{
    co_await m_api.post(gamePath(gameId, "/surrender"));
}

QCoro::Task<> SeaBattleService::cancel(qint64 gameId)
{
    co_await m_api.post(gamePath(gameId, "/cancel"));
}

QCoro::Task<QJsonObject> SeaBattleService::createGame(qint64 chatId, QList<qint64> invitedUserIds, bool neutralShips)
{
    const QJsonObject body{{"mode", "open"}, {"neutral_ships", neutralShips}, {"invited_user_ids", json::array(invitedUserIds)}};
    return requiredObjectOf(m_api.post(chatPath(chatId), body));
}

QCoro::Task<> SeaBattleService::submitPlacement(qint64 gameId, QJsonArray ships, bool acceptNeutral)
{
    const QJsonObject body{{"ships", ships}, {"accept_neutral", acceptNeutral}};
    co_await m_api.post(gamePath(gameId, "/placement"), body);
}

QCoro::Task<QJsonObject> SeaBattleService::shoot(qint64 gameId, int x, int y, QString idempotencyKey)
{
    const QJsonObject body{{"x", x}, {"y", y}};
    // The caller chooses the key, so a repeat of the same shot can carry the same one; nothing is
    // sent again here.
    const Headers headers{{"Idempotency-Key", idempotencyKey.toUtf8()}};
    return requiredObjectOf(m_api.post(gamePath(gameId, "/shoot"), body, headers));
}

QCoro::Task<> SeaBattleService::setMuted(qint64 gameId, bool isMuted)
{
    const QJsonObject body{{"muted", isMuted}};
    try {
        co_await m_api.post(gamePath(gameId, "/mute"), body);
    } catch (const ApiException &error) {
        if (error.status != 404)                    // a service without the switch: the setting here stands
            throw;
    }
}
