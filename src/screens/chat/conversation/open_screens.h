#pragma once

#include "providers/chat/sending/send_limiter.h"
#include "screens/chat/list/glide_window.h"

#include <QPointer>

#include <optional>

class ChatScreenItem;
class SessionProviders;

// What the screens of open chats share. It alone says which of them is read: the newest that can be seen and isn't
// locked. The chat of that one is the active chat.
class OpenScreens : public QObject
{
    Q_OBJECT

public:
    explicit OpenScreens(SessionProviders &providers);

    GlideWindow glideWindow;
    SendLimiter sendLimiter;

    void add(const ChatScreenItem &screen);
    void remove(const ChatScreenItem &screen);
    void choose();                              // after a change of what the choice depends on
    bool isRead(const ChatScreenItem &screen) const { return &screen == m_read; }
    bool isNewestOfChat(const ChatScreenItem &screen) const;
    void letWrite(const ChatScreenItem &screen) const;  // it goes on with what others of its chat have begun
    bool isOpen(qint64 chatId) const;           // also below other pages
    const ChatScreenItem *newestOf(qint64 chatId) const;    // null while it isn't open
    std::optional<qint64> newestChat() const;   // also while a call or the PIN lies over it
    bool holdWork() const;                      // a recording, or what is about to be sent
    void holdWorkOf(const QObject &other);      // beside the chats, as long as it lives
    void showMessage(qint64 messageId) const;   // in the one that is read

signals:
    void chosen();                              // another one is read

private:
    SessionProviders &m_providers;
    QList<const ChatScreenItem *> m_all;        // the newest last
    const ChatScreenItem *m_read = nullptr;
    QList<QPointer<const QObject>> m_otherWork;
};
