#pragma once

#include "game_model.h"
#include "games/sea_battle/rules/battle_state.h"

#include <QCoroTask>

// The running game of a chat as it was when its sheet opened, and what the sheet's two cards say.
class ChatGames : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isLoaded MEMBER m_isLoaded NOTIFY changed)
    Q_PROPERTY(QVariantMap seaCard READ seaCard NOTIFY changed)             // {description, button}
    Q_PROPERTY(QVariantMap eruditCard READ eruditCard NOTIFY changed)
    Q_PROPERTY(bool canCancel READ canCancel NOTIFY changed)

public:
    QVariantMap seaCard() const;
    QVariantMap eruditCard() const;
    bool canCancel() const;

    Q_INVOKABLE void play(bool wantsErudit);                                // the running game, else a new one
    Q_INVOKABLE void cancel();

    void componentComplete() override;

private:
    QCoro::Task<> loadLiveGame();
    QCoro::Task<> cancelGame(qint64 gameId);
    std::optional<qint64> gameId() const;
    bool runs(QLatin1String type) const;

    bool m_isLoaded = false;
    QJsonObject m_game;
    std::optional<BattleState> m_battle;
};

QString startedLabel(const QJsonValue &createdAt);                          // empty when it can't be read
QString statusLabel(const std::optional<BattleState> &battle, const ChatPtr &chat, std::optional<qint64> myUserId);
