/*
 * Keeps two marks on chats, hidden and closed to voice, in memory, and writes a list back to the
 * account's preferences when it changes. The load methods add what is stored to what is held, so
 * without forget() first the ids of an earlier account would stay.
 */
#include "chat_marks.h"

#include "stored_chat_ids.h"

using namespace Qt::Literals::StringLiterals;

namespace {

const auto hiddenKey = u"hidden_chat_ids"_s;
const auto voiceBlockedKey = u"voice_blocked_chat_ids"_s;

} // namespace

AccountPrefs ChatMarks::preferences() const
{
    return AccountPrefs(m_preferences, m_accounts.scope());
}

void ChatMarks::hide(qint64 chatId)
{
    // A second hide neither writes nor enters the id twice, so the set and the list hold the same
    // ids.
    if (m_hidden.contains(chatId))
        return;
    m_hidden.insert(chatId);
    m_hiddenInOrder.append(chatId);
    stored_chat_ids::write(preferences(), hiddenKey, m_hiddenInOrder);
}

void ChatMarks::unhide(qint64 chatId)
{
    if (!m_hidden.remove(chatId))
        return;
    m_hiddenInOrder.removeAll(chatId);
    stored_chat_ids::write(preferences(), hiddenKey, m_hiddenInOrder);
}

void ChatMarks::loadHidden()
{
    for (const qint64 id : stored_chat_ids::read(preferences(), hiddenKey)) {
        // Stored 5, 7, 5 gives the order 5, 7: an id keeps its first place.
        if (!m_hidden.contains(id))
            m_hiddenInOrder.append(id);
        m_hidden.insert(id);
    }
}

bool ChatMarks::setVoiceBlocked(const QList<qint64> &blocked, const QList<qint64> &allowed)
{
    QSet<qint64> next = m_voiceBlocked;
    for (const qint64 id : blocked)
        next.insert(id);
    // Taken out last: an id in both lists ends up allowed.
    for (const qint64 id : allowed)
        next.remove(id);
    if (next == m_voiceBlocked)
        return false;
    m_voiceBlocked = next;
    stored_chat_ids::write(preferences(), voiceBlockedKey, next.values());
    return true;
}

void ChatMarks::loadVoiceBlocked()
{
    for (const qint64 id : stored_chat_ids::read(preferences(), voiceBlockedKey))
        m_voiceBlocked.insert(id);
}

void ChatMarks::forget()
{
    m_hidden.clear();
    m_hiddenInOrder.clear();
    m_voiceBlocked.clear();
}
