#pragma once

#include "screens/chat/chat_follower.h"

#include <QCoroTask>

// Whether the user gets a channel's posts and hears of them.
class ChannelMembership : public ChatFollower
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isSubscribed READ isSubscribed NOTIFY changed)
    Q_PROPERTY(bool isMuted READ isMuted NOTIFY changed)

public:
    bool isSubscribed() const { return m_isSubscribed; }
    bool isMuted() const { return m_isMuted; }
    Q_INVOKABLE void subscribe();                           // without being told of every post
    Q_INVOKABLE void toggleMute();

protected:
    void refresh() override;

private:
    QCoro::Task<> subscribeTo(qint64 chatId, QString name);

    bool m_isSubscribed = false;
    bool m_isMuted = false;
};
