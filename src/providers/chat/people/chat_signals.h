#pragma once

#include "services/transport/socket_event.h"
#include "utils/timer.h"

#include <map>

struct ChatParts;

// The short signs of life within chats, in both directions: who types and who looks at a chat right now.
class ChatSignals
{
public:
    explicit ChatSignals(ChatParts &parts) : m_parts(parts) {}

    std::optional<qint64> typingUserId(qint64 chatId) const;
    QString typingUser(qint64 chatId) const;                        // null when nobody types
    void handleTyping(const SocketEvent &event);
    void noteWritten(qint64 chatId, qint64 userId);                 // that was what they typed
    void sendTyping(qint64 chatId);                                 // on every change of the text

    bool isViewing(qint64 chatId, qint64 userId) const;
    void handleViewing(const SocketEvent &event);

    QCoro::Task<> tellFocus();                                      // which chat is looked at now, if any; never fails
    void startFocusHeartbeat(qint64 chatId);
    void stopFocusHeartbeat() { m_focusHeartbeat.stop(); }

    void reset();                                                   // all but the heartbeat

private:
    void forgetOldViewers();

    struct Typing
    {
        qint64 userId = 0;
        QString name;
        Timer end;
    };

    ChatParts &m_parts;
    std::map<qint64, Typing> m_typing;                              // by chat: the latest one wins
    Timer m_typingPause;
    QHash<qint64, QHash<qint64, milliseconds>> m_viewers;           // by chat and user: when they last said so
    Timer m_viewersSweep;
    Timer m_focusHeartbeat;
};
