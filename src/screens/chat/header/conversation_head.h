#pragma once

#include "header_look.h"
#include "screens/chat/chat_follower.h"

// The header of an open chat, as it is now.
class ConversationHead : public ChatFollower
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(HeaderLook look READ look NOTIFY changed)

public:
    const HeaderLook &look() const { return m_look; }
    Q_INVOKABLE void clearChat(bool forEveryone);

protected:
    void refresh() override;

private:
    HeaderLook m_look;
};
