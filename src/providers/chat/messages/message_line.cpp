/*
 * Keeps a list of messages and, beside it, an index by id that is built at first need and then
 * follows single changes. insert() puts a list that isn't known to be sorted in order before it
 * looks for the place; the other methods just keep or clear that flag.
 */
#include "message_line.h"

void MessageLine::Index::add(const MessagePtr &message)
{
    byId.insert(message->id, message);
    if (message->isTemporary())
        temporaries.insert(message->id, message);
}

void MessageLine::Index::remove(qint64 id)
{
    byId.remove(id);
    temporaries.remove(id);
}

MessageLine::Index &MessageLine::index() const
{
    if (!m_index) {
        m_index.emplace();
        m_index->byId.reserve(m_list.size());
        for (const MessagePtr &message : m_list)
            m_index->add(message);
    }
    return *m_index;
}

void MessageLine::noteIn(QHash<qint64, qint64> &places, qint64 chatId)
{
    // The pointer is kept and note() writes through it later, so the hash has to outlive its use
    // by this line.
    m_places = &places;
    m_chatId = chatId;
    for (const MessagePtr &message : std::as_const(m_list))
        places.insert(message->id, chatId);
}

void MessageLine::note(const MessagePtr &message)
{
    index().add(message);
    if (m_places)
        m_places->insert(message->id, m_chatId);
}

MessagePtr MessageLine::find(qint64 id) const
{
    return index().byId.value(id);
}

MessageList MessageLine::temporaries() const
{
    MessageList messages = index().temporaries.values();
    sortMessages(messages);
    return messages;
}

void MessageLine::insert(const MessagePtr &message)
{
    if (find(message->id))
        return;
    if (!m_isSorted) {
        sortMessages(m_list);
        m_isSorted = true;
    }
    // The search runs from the end, since new messages mostly belong there. One that sorts before
    // just the last of three goes from place 3 to 2; equal ones stay behind those already there.
    qsizetype place = m_list.size();
    while (place > 0 && chronoCompare(*message, *m_list.at(place - 1)) < 0)
        --place;
    m_list.insert(place, message);
    note(message);
}

void MessageLine::append(const MessagePtr &message)
{
    if (find(message->id))
        return;
    // A fitting message keeps the flag but doesn't set it: a list of unknown order stays unknown
    // until insert() sorts it.
    m_isSorted = m_isSorted && (m_list.isEmpty() || chronoCompare(*m_list.constLast(), *message) <= 0);
    m_list.append(message);
    note(message);
}

void MessageLine::prepend(const MessageList &older)
{
    MessageList fresh;
    fresh.reserve(older.size() + m_list.size());
    for (const MessagePtr &message : older) {
        if (find(message->id))
            continue;
        fresh.append(message);
        // Noted at once, so that an id that occurs twice in `older` is found the second time and
        // skipped.
        note(message);
    }
    if (fresh.isEmpty())
        return;
    m_list = fresh + m_list;
    m_isSorted = false;
}

void MessageLine::replace(const MessagePtr &message, const MessagePtr &changed)
{
    const qsizetype place = m_list.lastIndexOf(message);
    if (place < 0)
        return;
    // With another time the message may no longer fit its place, so the next insert() sorts first.
    m_isSorted = m_isSorted && changed->createdAt == message->createdAt;
    m_list.replace(place, changed);
    // The old id leaves before the new one is noted. When both are the same, the other order would
    // drop the message from the index.
    index().remove(message->id);
    note(changed);
}

bool MessageLine::remove(qint64 id)
{
    const MessagePtr message = find(id);
    if (!message)
        return false;
    m_list.removeAt(m_list.lastIndexOf(message));
    index().remove(id);
    return true;
}

bool MessageLine::changeEach(const std::function<MessagePtr(const MessagePtr &)> &change)
{
    MessageList changed = m_list;
    bool hasChanged = false;
    for (qsizetype i = 0; i < m_list.size(); ++i) {
        if (const MessagePtr other = change(m_list.at(i))) {
            changed[i] = other;
            hasChanged = true;
        }
    }
    if (hasChanged) {
        m_list = changed;
        // The exchanged messages may have other ids, so the index is built anew at the next need.
        m_index.reset();
    }
    return hasChanged;
}
