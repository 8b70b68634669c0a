/*
 * Holds the chats sorted by Key, with m_rows and m_keys as parallel lists, and m_entries giving an
 * id its chat and the key it was sorted by. Single changes find their row by binary search for
 * that stored key, so a key must not change without its row moving; assign() and setPins() rebuild
 * the order instead. index() and unindex() keep the unread sums and the lookups in step with the
 * entries.
 */
#include "chat_table.h"

#include <algorithm>
#include <limits>
#include <tuple>

namespace {

int badgeCount(const Chat &chat)
{
    return chat.isChannel() || chat.isMuted ? 0 : chat.unreadCount;
}

bool isUnread(const Chat &chat)
{
    return chat.unreadCount > 0 && !chat.isChannel();
}

bool isAlone(const Chat &chat)
{
    return std::all_of(chat.members.begin(), chat.members.end(),
                       [&](const User &member) { return member.id == chat.members.first().id; });
}

} // namespace

bool ChatTable::Key::operator<(const Key &other) const
{
    // Activity and id are swapped between the sides, so the larger comes first: activity 200
    // precedes 100, and on a tie id 9 precedes 4. The id makes keys unique, so lower_bound finds
    // exactly one chat's row.
    return std::tie(pin, isRead, other.activity, other.id) < std::tie(other.pin, other.isRead, activity, id);
}

QDateTime ChatTable::activityTime(const Chat &chat)
{
    static const QDateTime unknown(QDate(2000, 1, 1), QTime(0, 0));
    return chat.lastMessage ? chat.lastMessage->createdAt : chat.createdAt.value_or(unknown);
}

void ChatTable::noteUnread(const Chat &chat)
{
    // Once set, it holds while the chat stays open, so reading the chat down to 0 doesn't move it
    // among the read ones.
    m_wasOpenUnread = m_wasOpenUnread || (chat.id == m_open && isUnread(chat));
}

ChatTable::Key ChatTable::keyOf(const Chat &chat) const
{
    return {.pin = m_pins.value(chat.id, std::numeric_limits<qsizetype>::max()),
            .isRead = !isUnread(chat) && !(m_wasOpenUnread && chat.id == m_open),
            .activity = activityTime(chat).toMSecsSinceEpoch(),
            .id = chat.id};
}

ChatPtr ChatTable::find(qint64 id) const
{
    const auto entry = m_entries.constFind(id);
    return entry == m_entries.cend() ? nullptr : entry->chat;
}

ChatPtr ChatTable::findByPreview(qint64 messageId) const
{
    const auto chatId = m_chatByPreview.constFind(messageId);
    return chatId == m_chatByPreview.cend() ? nullptr : find(*chatId);
}

QList<ChatPtr> ChatTable::personalChatsWith(qint64 userId) const
{
    return ordered(m_personalByUser.value(userId));
}

QList<ChatPtr> ChatTable::chatsWithOneself(qint64 userId) const
{
    return ordered(m_ownByUser.value(userId));
}

QList<ChatPtr> ChatTable::ordered(const QSet<qint64> &ids) const
{
    QList<Entry> found;
    // Needs no check for the end: the indexes hold only ids that are in m_entries.
    for (const qint64 chatId : ids)
        found.append(*m_entries.constFind(chatId));
    std::sort(found.begin(), found.end(), [](const Entry &a, const Entry &b) { return a.key < b.key; });
    QList<ChatPtr> chats;
    for (const Entry &entry : std::as_const(found))
        chats.append(entry.chat);
    return chats;
}

int ChatTable::badgeUnread(const QSet<qint64> &hiddenIds) const
{
    int unread = m_badgeUnread;
    for (const qint64 id : hiddenIds) {
        if (const auto entry = m_entries.constFind(id); entry != m_entries.cend())
            unread -= badgeCount(*entry->chat);
    }
    return unread;
}

void ChatTable::assign(const QList<ChatPtr> &chats)
{
    ChatTable fresh;
    // Pins and the open chat outlast the new list, and have to be in place before keyOf() runs
    // below.
    fresh.m_pins = std::exchange(m_pins, {});
    fresh.m_open = m_open;
    fresh.m_wasOpenUnread = m_wasOpenUnread;
    *this = std::move(fresh);
    for (const ChatPtr &chat : chats) {
        // Of two chats with one id the first stays; a second index() would count its unread
        // messages twice.
        if (m_entries.contains(chat->id))
            continue;
        noteUnread(*chat);
        m_entries.insert(chat->id, {chat, keyOf(*chat)});
        m_rows.append(chat);
        index(*chat);
    }
    sort();
}

void ChatTable::setOpen(qint64 id)
{
    const qint64 before = std::exchange(m_open, id);
    if (before == id)
        return;
    const ChatPtr opened = find(id), left = find(before);
    m_wasOpenUnread = opened && isUnread(*opened);
    // The flag now belongs to the newly opened chat, so the one left gets a key by its real count
    // and moves to its place.
    if (left)
        put(left);
}

void ChatTable::put(const ChatPtr &chat)
{
    noteUnread(*chat);
    const Key key = keyOf(*chat);
    const auto place = std::lower_bound(m_keys.begin(), m_keys.end(), key);
    const auto to = place - m_keys.begin();
    const auto known = m_entries.find(chat->id);
    if (known == m_entries.end()) {
        m_keys.insert(place, key);
        m_rows.insert(to, chat);
        m_entries.insert(chat->id, {chat, key});
        index(*chat);
        return;
    }

    const auto from = std::lower_bound(m_keys.begin(), m_keys.end(), known->key) - m_keys.begin();
    // Going down, the target still counts the old row: from 1 and to 4 turn A B C D into A C D B,
    // with B at index 3. Going up, from 3 and to 1 give A D B C.
    const auto shift = [from, to](auto first) {         // all between the old and the new place go one row on
        if (to > from)
            std::rotate(first + from, first + from + 1, first + to);
        else
            std::rotate(first + to, first + from, first + from + 1);
    };
    m_keys[size_t(from)] = key;
    m_rows[from] = chat;
    shift(m_keys.begin());
    shift(m_rows.begin());
    const ChatPtr before = std::exchange(known->chat, chat);
    known->key = key;
    // Old before new: with the same last message, the other order would delete the preview lookup
    // just made.
    unindex(*before);
    index(*chat);
}

void ChatTable::remove(qint64 id)
{
    const auto known = m_entries.constFind(id);
    if (known == m_entries.cend())
        return;
    const auto place = std::lower_bound(m_keys.begin(), m_keys.end(), known->key);
    m_rows.removeAt(place - m_keys.begin());
    m_keys.erase(place);
    // Keeps the chat alive past the erase, for unindex() to read.
    const ChatPtr chat = known->chat;
    m_entries.erase(known);
    unindex(*chat);
}

void ChatTable::setPins(const QList<qint64> &ids)
{
    m_pins.clear();
    // Ids 5 and 9 get 0 and 1; those without a chat stay and apply when it comes.
    for (const qint64 id : ids)
        m_pins.insert(id, m_pins.size());
    for (Entry &entry : m_entries)
        entry.key = keyOf(*entry.chat);
    sort();
}

void ChatTable::sort()
{
    QList<Entry> entries = m_entries.values();
    std::sort(entries.begin(), entries.end(), [](const Entry &a, const Entry &b) { return a.key < b.key; });
    m_rows.clear();
    m_keys.clear();
    for (const Entry &entry : std::as_const(entries)) {
        m_rows.append(entry.chat);
        m_keys.push_back(entry.key);
    }
}

void ChatTable::index(const Chat &chat)
{
    m_totalUnread += chat.unreadCount;
    m_badgeUnread += badgeCount(chat);
    if (chat.lastMessage)
        m_chatByPreview.insert(chat.lastMessage->id, chat.id);
    if (!chat.isPersonal())
        return;
    for (const User &member : chat.members)
        m_personalByUser[member.id].insert(chat.id);
    if (!chat.members.isEmpty() && isAlone(chat))
        m_ownByUser[chat.members.first().id].insert(chat.id);
}

// Takes back what index() added, so it must be given the chat as it was indexed, not its new
// state.
void ChatTable::unindex(const Chat &chat)
{
    m_totalUnread -= chat.unreadCount;
    m_badgeUnread -= badgeCount(chat);
    if (chat.lastMessage)
        m_chatByPreview.remove(chat.lastMessage->id);
    if (!chat.isPersonal())
        return;
    for (const User &member : chat.members) {
        m_personalByUser[member.id].remove(chat.id);
        m_ownByUser[member.id].remove(chat.id);
    }
}
