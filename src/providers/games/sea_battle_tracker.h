#pragma once

#include "services/account/account_part.h"
#include "services/games/game_event.h"
#include "tracked_game.h"
#include "utils/clock.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QSet>

class SeaBattleService;

// The user's running games of both types, and the running game of every chat that was heard of. Events only make it ask
// again, and of several answers about one chat that of the newest request counts. Nothing here fails.
class SeaBattleTracker : public QObject, public AccountPart
{
    Q_OBJECT
public:
    using SignedInUser = std::function<std::optional<qint64>()>;

    SeaBattleTracker(SeaBattleService &service, SignedInUser signedInUser);

    const QList<TrackedGame> &games() const { return m_games; }     // the user's move first, invitations after running games
    std::optional<TrackedGame> topGame() const;
    std::optional<TrackedGame> myGame(qint64 gameId) const;
    const QHash<qint64, TrackedGame> &liveByChat() const { return m_liveByChat; }

    void start(std::optional<qint64> myUserId);
    void stop();
    QCoro::Task<> checkChat(qint64 chatId);
    QCoro::Task<> refreshGame(qint64 gameId);                       // nothing unless it is one of `games`
    QCoro::Task<> refreshCurrent();
    QCoro::Task<> recheck();                                        // the connection is back
    void onGameEvent(const GameEvent &event);
    void leaveChat(qint64 chatId);                                  // the user isn't in it any more

    void resumeAccount() override;
    void forgetAccount() override;

signals:
    void gamesChanged();
    void liveChanged(qint64 chatId);

private:
    QCoro::Task<> applyMine();
    QCoro::Task<> readAgain(qint64 gameId, qint64 chatId);
    void apply(const QJsonObject &game, std::optional<qint64> fallbackChatId);
    TrackedGame read(const QJsonObject &game, qint64 id, qint64 chatId) const;
    void forget(qint64 gameId, qint64 chatId);
    void forgetGamesOf(qint64 chatId);
    void removeGames(const std::function<bool(const TrackedGame &)> &isGone);
    void setGames(QList<TrackedGame> games);
    void setLive(qint64 chatId, const std::optional<TrackedGame> &game);
    int rank(const TrackedGame &game) const;
    int bumpEpoch(qint64 chatId) { return ++m_chatEpochs[chatId]; }
    bool isLatest(qint64 chatId, int epoch) const { return m_chatEpochs.value(chatId) == epoch; }

    SeaBattleService &m_service;
    SignedInUser m_signedInUser;
    QList<TrackedGame> m_games;
    QHash<qint64, TrackedGame> m_liveByChat;
    std::optional<qint64> m_myUserId;
    bool m_isStarted = false;
    Turns m_accounts;
    QHash<qint64, int> m_chatEpochs;        // how many requests were made for each chat
    QSet<qint64> m_askedOnce;               // games that were read again to learn their players
    QSet<qint64> m_refreshing;
    QSet<qint64> m_outdated;                // of these: asked for again while the answer was on its way
    std::optional<milliseconds> m_lastFullScan;
};
