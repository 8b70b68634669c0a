#pragma once

#include "battle_look.h"
#include "games/hub/game_model.h"
#include "utils/timer.h"

#include <QCoroTask>

// One battle while its page is open. The service judges every shot: this refuses only what can't be one.
class SeaBattleMatch : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 gameId MEMBER m_gameId)
    Q_PROPERTY(bool isSeen MEMBER m_isSeen WRITE setSeen)                   // else only events make it look again
    Q_PROPERTY(BattleLook look READ look NOTIFY lookChanged)
    Q_PROPERTY(bool hasFailed MEMBER m_hasFailed NOTIFY changed)            // the last read
    Q_PROPERTY(bool isFiring READ isFiring NOTIFY changed)
    Q_PROPERTY(bool isMuted READ isMuted NOTIFY changed)

public:
    const std::optional<BattleView> &view() const { return m_view; }
    const BattleLook &look() const { return m_look; }
    bool isFiring() const { return m_shot.has_value(); }
    bool isMuted() const { return m_isMuted; }
    void setSeen(bool isSeen);

    void aimAt(QPoint shownCell);
    Q_INVOKABLE void fire();
    Q_INVOKABLE void surrender();
    Q_INVOKABLE void toggleMute();
    Q_INVOKABLE void openChat();

    void componentComplete() override;

signals:
    void lookChanged();
    void chatFound(const QVariant &record);

private:
    QCoro::Task<> refresh();
    void take(const QJsonObject &answer);
    void logGaps(const QJsonObject &answer) const;
    void show();
    void updateLook();
    QCoro::Task<> shootAt(QPoint cell);
    QCoro::Task<> giveUp();
    QCoro::Task<> tellMuted();
    QCoro::Task<> findChat();
    QString muteKey() const { return QStringLiteral("sea_battle_mute_%1").arg(m_gameId); }

    qint64 m_gameId = 0;
    bool m_isSeen = true;
    std::optional<BattleView> m_view;
    BattleLook m_look;
    bool m_hasFailed = false;
    std::optional<QPoint> m_shot;           // until it is answered, or seen on the board
    bool m_isMuted = false;
    int m_readsBegun = 0;
    int m_readShown = 0;                    // an answer that was asked for earlier tells of an earlier board
    Timer m_refreshing;
    Turns m_chatOpenings;
};
