#pragma once

#include "models/chat.h"

#include <QHash>
#include <QSet>

using ChatPtr = std::shared_ptr<const Chat>;

// The chats in the order in which they are shown: pins in their order, then chats with unread messages, then the
// latest activity. A change moves its own row alone, so that it costs the same however many chats there are.
class ChatTable
{
public:
    const QList<ChatPtr> &rows() const { return m_rows; }
    ChatPtr find(qint64 id) const;                                  // null when it is not there
    bool contains(qint64 id) const { return m_entries.contains(id); }
    ChatPtr findByPreview(qint64 messageId) const;                  // the chat whose last message that is
    QList<ChatPtr> personalChatsWith(qint64 userId) const;          // in order
    QList<ChatPtr> chatsWithOneself(qint64 userId) const;           // likewise: nobody else is in them
    int totalUnread() const { return m_totalUnread; }
    int badgeUnread(const QSet<qint64> &hiddenIds) const;           // without channels, muted and hidden chats

    void assign(const QList<ChatPtr> &chats);
    void put(const ChatPtr &chat);                                  // new, or in place of the one with its id
    void remove(qint64 id);
    // One that was unread keeps its place until another is open: the next click hits what it aims at.
    void setOpen(qint64 id);
    void setPins(const QList<qint64> &ids);                         // top first

    static QDateTime activityTime(const Chat &chat);

private:
    struct Key
    {
        qsizetype pin = 0;
        bool isRead = true;
        qint64 activity = 0;
        qint64 id = 0;

        bool operator<(const Key &other) const;
        bool operator==(const Key &) const = default;
    };
    struct Entry
    {
        ChatPtr chat;
        Key key;
    };

    void noteUnread(const Chat &chat);                              // if it is the open one
    Key keyOf(const Chat &chat) const;
    QList<ChatPtr> ordered(const QSet<qint64> &ids) const;
    void sort();
    void index(const Chat &chat);
    void unindex(const Chat &chat);

    QList<ChatPtr> m_rows;
    std::vector<Key> m_keys;                                        // of the rows
    QHash<qint64, Entry> m_entries;
    QHash<qint64, qint64> m_chatByPreview;
    QHash<qint64, QSet<qint64>> m_personalByUser;
    QHash<qint64, QSet<qint64>> m_ownByUser;
    QHash<qint64, qsizetype> m_pins;
    qint64 m_open = 0;
    bool m_wasOpenUnread = false;
    int m_totalUnread = 0;
    int m_badgeUnread = 0;                                          // hidden chats included
};
