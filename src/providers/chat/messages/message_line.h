#pragma once

#include "message_order.h"

#include <QHash>

#include <functional>

// The messages of one chat in their order, each id once, found by id at once however long the list is.
class MessageLine
{
public:
    MessageLine() = default;
    explicit MessageLine(const MessageList &messages) : m_list(messages) {}

    // From now on `places` knows in which chat each message of this line is, also after it has left.
    void noteIn(QHash<qint64, qint64> &places, qint64 chatId);

    const MessageList &list() const { return m_list; }
    MessagePtr find(qint64 id) const;
    MessageList temporaries() const;                                        // in order

    void insert(const MessagePtr &message);                                 // in its place, unless its id is there
    void append(const MessagePtr &message);
    void prepend(const MessageList &older);                                 // those that are not there yet
    void replace(const MessagePtr &message, const MessagePtr &changed);     // keeps the place
    bool remove(qint64 id);
    bool changeEach(const std::function<MessagePtr(const MessagePtr &)> &change);     // null = as it was

private:
    struct Index
    {
        QHash<qint64, MessagePtr> byId;
        QHash<qint64, MessagePtr> temporaries;
        void add(const MessagePtr &message);
        void remove(qint64 id);
    };
    Index &index() const;
    void note(const MessagePtr &message);

    MessageList m_list;
    QHash<qint64, qint64> *m_places = nullptr;
    qint64 m_chatId = 0;
    mutable std::optional<Index> m_index;       // made when it is first needed
    bool m_isSorted = false;                    // known to be: a new message finds its place from the end
};
