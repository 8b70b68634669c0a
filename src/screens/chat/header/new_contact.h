#pragma once

#include "screens/chat/chat_follower.h"
#include "utils/timer.h"

// Says for a moment that the other side of a personal chat has become a contact: when that happens, or when the chat is
// opened for the first time after that.
class NewContact : public ChatFollower
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isAnnounced READ isAnnounced NOTIFY changed)

public:
    bool isAnnounced() const { return m_showing.isActive(); }

protected:
    void refresh() override;

private:
    void announce();

    QString m_lastStatus;                   // the chat's contact status when it was looked at last
    Timer m_showing;
};
