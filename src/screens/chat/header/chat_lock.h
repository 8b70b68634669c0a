#pragma once

#include "screens/chat/chat_follower.h"

// Whether a chat has a PIN of its own, and waits for it.
class ChatLock : public ChatFollower
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasPin READ hasPin NOTIFY changed)
    Q_PROPERTY(bool isLocked READ isLocked NOTIFY changed)

public:
    bool hasPin() const { return m_hasPin; }
    bool isLocked() const { return m_isLocked; }
    Q_INVOKABLE void lock();

protected:
    void refresh() override;

private:
    bool m_hasPin = false;
    bool m_isLocked = false;
};
