#pragma once

#include <QCoroTask>
#include <QJsonArray>
#include <QJsonObject>

#include <optional>

class ApiService;

// The REST calls of the sea battle, and those that both games share. They throw what ApiService throws, and JsonError
// for an answer that is no object where one is due.
class SeaBattleService
{
public:
    explicit SeaBattleService(ApiService &api) : m_api(api) {}

    // Both games
    QCoro::Task<QJsonObject> getState(qint64 gameId);                       // bare, or under "game"
    QCoro::Task<QList<QJsonObject>> myGames();                              // those that are not over
    QCoro::Task<std::optional<QJsonObject>> activeGameForChat(qint64 chatId);
    QCoro::Task<> accept(qint64 gameId);
    QCoro::Task<> surrender(qint64 gameId);
    QCoro::Task<> cancel(qint64 gameId);

    // The sea battle
    QCoro::Task<QJsonObject> createGame(qint64 chatId, QList<qint64> invitedUserIds, bool neutralShips);
    QCoro::Task<> submitPlacement(qint64 gameId, QJsonArray ships, bool acceptNeutral);
    QCoro::Task<QJsonObject> shoot(qint64 gameId, int x, int y, QString idempotencyKey);
    QCoro::Task<> setMuted(qint64 gameId, bool isMuted);

private:
    QCoro::Task<QList<QJsonObject>> runningGamesAt(QString path, QList<int> statusesForNone);

    ApiService &m_api;
};
