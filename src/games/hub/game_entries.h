#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QPointer>
#include <QQmlEngine>

class AppToast;
class Navigator;
class SessionProviders;

// The ways into the games. Those that ask the service first open nothing when the user has opened something else meanwhile,
// the account was left, or `host`, the item from which they were asked for, has gone.
class GameEntries : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    static GameEntries &of(QQmlEngine &engine);
    static GameEntries *create(QQmlEngine *engine, QJSEngine *) { return &of(*engine); }

    Q_INVOKABLE void showGamesHub();
    Q_INVOKABLE void showGamesSheet(qint64 chatId);
    Q_INVOKABLE void showSeaBattleCreateSheet(qint64 chatId);
    Q_INVOKABLE void showEruditCreateSheet(qint64 chatId);

    // These take the user's invitation on the way. `type` may be unknown.
    Q_INVOKABLE void openSeaBattle(qint64 chatId, qint64 gameId, QObject *host = nullptr);
    Q_INVOKABLE void openErudit(qint64 chatId, qint64 gameId);
    Q_INVOKABLE void openTrackedGame(qint64 chatId, qint64 gameId, const QString &type, QObject *host = nullptr);
    // As a player where the user is one.
    Q_INVOKABLE void openGameSpectator(qint64 chatId, qint64 gameId, const QString &type, QObject *host = nullptr);

    // At once. A game of 0 is a preview of the placement, one of -1 the word game's demonstration.
    Q_INVOKABLE void showPlacement(qint64 chatId, qint64 gameId, int playerIndex, bool neutralShips);
    Q_INVOKABLE void showErudit(qint64 chatId, qint64 gameId, bool isSpectator = false);

private:
    explicit GameEntries(QQmlEngine &engine);

    struct Opening
    {
        qint64 chatId = 0;
        qint64 gameId = 0;
        Turn turn;
        Turn view;
        Turn account;
        QPointer<QObject> host;

        bool isWanted() const { return turn.isCurrent() && view.isCurrent() && account.isCurrent() && host; }
    };

    Opening begin(qint64 chatId, qint64 gameId, QObject *host);
    QCoro::Task<> enterByType(Opening opening, QString type);
    QCoro::Task<> accept(qint64 gameId);
    QCoro::Task<> enterSeaBattle(Opening opening);
    QCoro::Task<bool> acceptBattle(Opening opening);        // false: refused, and the user was told why

    SessionProviders &m_providers;
    Navigator &m_navigator;
    AppToast &m_toast;
    Turns m_openings;
};
