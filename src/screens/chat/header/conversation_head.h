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
    Q_INVOKABLE void openProfile();                         // of whom one talks to

signals:
    void groupPageWanted(const ChatPtr &group);
    void searchWanted();                                    // from there
    void messageWanted(qint64 messageId);

protected:
    void refresh() override;

private:
    void openCard(const Chat &chat, User partner);

    HeaderLook m_look;
};
