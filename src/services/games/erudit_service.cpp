/*
 * Turns each call of the word game into an HTTP request through ApiService, and its answer into a
 * state, an object, a number or a yes or no. Moves take a longer way: playWord, exchange and pass
 * build bodies that differ in "action" and hand them to postMove. That sends the body by postOnce
 * under the caller's key and, when the outcome is unclear, once more under the same key. Nothing
 * is kept between calls but the reference to ApiService, which has to outlive the calls under way.
 */
#include "erudit_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"
#include "services/transport/refusal.h"
#include "utils/json.h"

namespace {
// The route is appended as it is, so it brings its own slash: 7 and "/move" give "/games/7/move",
// 7 alone gives "/games/7".
QString gamePath(qint64 gameId, const char *route = "")
{
    return QStringLiteral("/games/%1%2").arg(gameId).arg(QLatin1String(route));
}

// Whether the service may have done it all the same.
bool isUnsure(const std::exception_ptr &failure)
{
    // A failure without a status counts as unsure, and so do 408 and everything from 500 up; a 400
    // or a 404 is a clear no.
    const std::optional<int> status = refusalStatus(failure);
    return !status || *status == 408 || *status >= 500;
}
}

QCoro::Task<EruditState> EruditService::getState(qint64 gameId)
{
    return recordOf<EruditState>(m_api.get(gamePath(gameId)));
}

QCoro::Task<QJsonObject> EruditService::createGame(qint64 chatId, QList<qint64> invitedUserIds, bool vsBot)
{
    QJsonObject body{{"type", "erudit"}, {"invited_user_ids", json::array(invitedUserIds)}};
    // Both bot fields go out only for a game against the bot; otherwise the body doesn't mention
    // them.
    if (vsBot) {
        body.insert("vs_bot", true);
        body.insert("bot_level", "normal");
    }
    return requiredObjectOf(m_api.post(QStringLiteral("/chats/%1/games").arg(chatId), body));
}

QCoro::Task<> EruditService::accept(qint64 gameId)
{
    co_await m_api.post(gamePath(gameId, "/accept"));
}

QCoro::Task<> EruditService::surrender(qint64 gameId)
{
    co_await m_api.post(gamePath(gameId, "/surrender"));
}

QCoro::Task<> EruditService::cancel(qint64 gameId)
{
    co_await m_api.post(gamePath(gameId, "/cancel"));
}

QCoro::Task<QJsonValue> EruditService::postOnce(qint64 gameId, const char *route, const QJsonValue &body, const QString &key)
{
    return m_api.post(gamePath(gameId, route), body, {{"Idempotency-Key", key.toUtf8()}});
}

QCoro::Task<QJsonObject> EruditService::postMove(qint64 gameId, QJsonObject body, QString key)
{
    try {
        const QJsonValue answer = co_await postOnce(gameId, "/move", body, key);
        co_return answer.toObject();
    } catch (const AccountSwitchedException &) {
        // A switch of account ends the move here, without a second sending.
        throw;
    } catch (const std::exception &) {
        // A clear refusal goes to the caller. Otherwise control leaves the handler, and the second
        // attempt stands after it because co_await is not allowed inside one.
        if (!isUnsure(std::current_exception()))
            throw;
    }
    try {
        const QJsonValue firstAnswer = co_await postOnce(gameId, "/move", body, key);
        co_return firstAnswer.toObject();
    } catch (const ApiException &refusal) {
        // On the second attempt a 409 is read as the first one having been taken, and the caller
        // gets an empty object. Another clear refusal, such as 400, passes on unchanged. An unsure
        // one, such as 503, becomes a TransportException, so that nobody takes an ApiException for
        // proof that the move was refused.
        if (refusal.status != 409 && !isUnsure(std::current_exception()))
            throw;
        if (refusal.status != 409)
            throw TransportException(TransportException::Other, QStringLiteral("The move has no answer"));
    }
    co_return QJsonObject();                    // it was taken before
}

QCoro::Task<QJsonObject> EruditService::playWord(qint64 gameId, EruditTiles tiles, QString key)
{
    const QJsonObject body{{"action", "place"}, {"tiles", json::array(tiles)}};
    return postMove(gameId, body, key);
}

QCoro::Task<> EruditService::exchange(qint64 gameId, QStringList letters, QString key)
{
    const QJsonObject body{{"action", "exchange"}, {"letters", QJsonArray::fromStringList(letters)}};
    co_await postMove(gameId, body, key);
}

QCoro::Task<> EruditService::pass(qint64 gameId, QString key)
{
    const QJsonObject body{{"action", "pass"}};
    co_await postMove(gameId, body, key);
}

QCoro::Task<std::optional<qint64>> EruditService::hintCharge(qint64 gameId, QString key)
{
    // Sent once only: a lost answer reaches the caller as an exception, and a repeat should carry
    // the same key.
    const QJsonValue answer = co_await postOnce(gameId, "/hint-charge", QJsonValue::Undefined, key);
    co_return json::looseInt(answer["coins"]);
}

QCoro::Task<std::optional<QList<QJsonObject>>> EruditService::moves(qint64 gameId)
{
    try {
        const QJsonValue answer = co_await m_api.get(gamePath(gameId, "/moves"));
        // An answer without the list gives an empty list; only a 404 gives the absent value.
        co_return json::objects(json::listIn(answer, {"moves"}).value_or(QJsonArray()));
    } catch (const ApiException &refusal) {
        if (refusal.status != 404)
            throw;
    }
    co_return std::nullopt;
}

QCoro::Task<bool> EruditService::suggestWord(QString word)
{
    const QJsonObject body{{"word", word}};
    try {
        co_await m_api.post(QStringLiteral("/erudit/word-suggestions"), body);
    } catch (const ApiException &refusal) {
        if (refusal.status != 404)
            throw;
        co_return false;
    }
    co_return true;
}
