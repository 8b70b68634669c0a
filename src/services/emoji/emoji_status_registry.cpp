/*
 * Keeps a status and the moment it was told for each user id. Lists and single notes both go
 * through learn, which drops older news, and tell then raises the counter and emits the signal.
 */
#include "emoji_status_registry.h"

namespace {

bool isSame(const std::optional<EmojiStatus> &one, const std::optional<EmojiStatus> &other)
{
    if (!one || !other)
        return !one && !other;
    return one->id == other->id && one->expiresAt == other->expiresAt;
}

} // namespace

void EmojiStatusRegistry::absorb(const QList<User> &people, milliseconds toldAt)
{
    bool isChanged = false;
    // With |= learn runs for each person even after a change was found, and the whole list causes
    // one signal at most.
    for (const User &person : people)
        isChanged |= learn(person.id, {person.emojiStatus, toldAt});
    if (isChanged)
        tell();
}

void EmojiStatusRegistry::note(qint64 userId, const std::optional<EmojiStatus> &status)
{
    if (learn(userId, {status, Clock::current().elapsed()}))
        tell();
}

void EmojiStatusRegistry::tell()
{
    ++m_changes;
    emit changed();
}

bool EmojiStatusRegistry::learn(qint64 userId, const Known &news)
{
    const auto known = m_people.find(userId);
    if (known == m_people.end()) {
        m_people.insert(userId, news);
        // Even a person without a status counts as news, because resolve no longer uses the
        // fallback for them.
        return true;
    }
    if (news.toldAt < known->toldAt)
        return false;
    // The moment advances even if the status is the same, so that news from in between is refused
    // later.
    known->toldAt = news.toldAt;
    if (isSame(known->status, news.status))
        return false;
    known->status = news.status;
    return true;
}

std::optional<EmojiStatus> EmojiStatusRegistry::resolve(qint64 userId, const std::optional<EmojiStatus> &fallback) const
{
    const auto known = m_people.constFind(userId);
    const std::optional<EmojiStatus> &status = known == m_people.constEnd() ? fallback : known->status;
    return status && !status->isExpired() ? status : std::nullopt;
}
