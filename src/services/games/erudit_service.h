#pragma once

#include "models/games/erudit_state.h"

#include <QCoroTask>

class ApiService;

// The word game's calls. They throw what ApiService throws; the same key twice acts once.
class EruditService
{
public:
    explicit EruditService(ApiService &api) : m_api(api) {}

    QCoro::Task<EruditState> getState(qint64 gameId);
    QCoro::Task<QJsonObject> createGame(qint64 chatId, QList<qint64> invitedUserIds, bool vsBot);
    QCoro::Task<> accept(qint64 gameId);
    QCoro::Task<> surrender(qint64 gameId);
    QCoro::Task<> cancel(qint64 gameId);

    // A move whose answer is lost is sent once more. Without an ApiException nobody knows whether it was taken.
    QCoro::Task<QJsonObject> playWord(qint64 gameId, EruditTiles tiles, QString key);
    QCoro::Task<> exchange(qint64 gameId, QStringList letters, QString key);
    QCoro::Task<> pass(qint64 gameId, QString key);
    QCoro::Task<std::optional<qint64>> hintCharge(qint64 gameId, QString key);      // the coins that are left

    QCoro::Task<std::optional<QList<QJsonObject>>> moves(qint64 gameId);            // absent: the service keeps none
    QCoro::Task<bool> suggestWord(QString word);                                    // false: it takes no proposals

private:
    QCoro::Task<QJsonObject> postMove(qint64 gameId, QJsonObject body, QString key);
    QCoro::Task<QJsonValue> postOnce(qint64 gameId, const char *route, const QJsonValue &body, const QString &key);

    ApiService &m_api;
};
