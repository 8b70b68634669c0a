#include "chat_marks.h"

#include "services/account/account_prefs.h"

namespace {

constexpr auto pinnedKey = "pinned_chat_ids";
constexpr auto untoldPinsKey = "pinned_chats_untold";
constexpr auto hiddenKey = "hidden_chat_ids";
constexpr auto voiceBlockedKey = "voice_blocked_chat_ids";

} // namespace

QList<qint64> ChatMarks::read(const char *key) const
{
    QList<qint64> ids;
    const AccountPrefs prefs(m_preferences, m_accounts.scope());
    for (const QString &text : prefs.getStringList(QLatin1String(key)).value_or(QStringList())) {
        bool isNumber = false;
        const qint64 id = text.toLongLong(&isNumber);
        if (isNumber)
            ids.append(id);
    }
    return ids;
}

void ChatMarks::write(const char *key, const QList<qint64> &ids)
{
    QStringList texts;
    for (const qint64 id : ids)
        texts.append(QString::number(id));
    AccountPrefs(m_preferences, m_accounts.scope()).setStringList(QLatin1String(key), texts);
}

bool ChatMarks::setPinned(const QList<qint64> &ids)
{
    if (ids == m_pinned)
        return false;
    m_pinned = ids;
    write(pinnedKey, m_pinned);
    return true;
}

void ChatMarks::setPinsUntold(bool areUntold)
{
    if (std::exchange(m_arePinsUntold, areUntold) != areUntold)
        AccountPrefs(m_preferences, m_accounts.scope()).setBool(QLatin1String(untoldPinsKey), areUntold);
}

bool ChatMarks::loadPinned()
{
    m_arePinsUntold = AccountPrefs(m_preferences, m_accounts.scope()).getBool(QLatin1String(untoldPinsKey)).value_or(false);
    const auto before = std::exchange(m_pinned, read(pinnedKey));
    return before != m_pinned;
}

void ChatMarks::hide(qint64 chatId)
{
    if (m_hidden.contains(chatId))
        return;
    m_hidden.insert(chatId);
    m_hiddenInOrder.append(chatId);
    write(hiddenKey, m_hiddenInOrder);
}

void ChatMarks::loadHidden()
{
    for (const qint64 id : read(hiddenKey)) {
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
    for (const qint64 id : allowed)
        next.remove(id);
    if (next == m_voiceBlocked)
        return false;
    m_voiceBlocked = next;
    write(voiceBlockedKey, next.values());
    return true;
}

void ChatMarks::loadVoiceBlocked()
{
    for (const qint64 id : read(voiceBlockedKey))
        m_voiceBlocked.insert(id);
}

void ChatMarks::forget()
{
    m_pinned.clear();
    m_arePinsUntold = false;
    m_hidden.clear();
    m_hiddenInOrder.clear();
    m_voiceBlocked.clear();
}
