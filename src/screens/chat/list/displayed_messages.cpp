#include "displayed_messages.h"

#include "utils/clock.h"

using namespace std::chrono_literals;

namespace {
constexpr qsizetype seenLimit = 600;
constexpr int seenSeconds = 300;

QSet<qint64> idsOf(const MessageList &messages)
{
    QSet<qint64> ids;
    ids.reserve(messages.size());
    for (const MessagePtr &message : messages)
        ids.insert(message->id);
    return ids;
}

bool areSameReactions(const QList<Reaction> &a, const QList<Reaction> &b)
{
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const Reaction &x, const Reaction &y) {
        return x.emoji == y.emoji && x.userId == y.userId && (x.userId != 0 || x.reacted == y.reacted);
    });
}

QJsonValue answerOf(const Message &message)
{
    return message.meta ? message.meta->value(QLatin1String("answered")) : QJsonValue(QJsonValue::Undefined);
}

std::optional<QString> quoteOf(const Message &message)
{
    return message.replyTo ? std::optional(message.replyTo->text) : std::nullopt;
}

// A film that is sent gets its picture when its message is there already.
QString pictureOf(const Message &message)
{
    return message.attachments.isEmpty() ? QString() : message.attachments.first().localPicture();
}

// As groups show them beside the message.
bool haveSameAuthor(const Message &a, const Message &b)
{
    if (!a.user || !b.user)
        return a.user.has_value() == b.user.has_value();
    return a.user->name == b.user->name && a.user->avatar == b.user->avatar;
}

bool looksTheSame(const Message &a, const Message &b)
{
    return a.id == b.id && a.status == b.status && a.text == b.text && a.editedAt == b.editedAt
        && areSameReactions(a.reactions, b.reactions) && answerOf(a) == answerOf(b)
        && quoteOf(a) == quoteOf(b) && pictureOf(a) == pictureOf(b) && haveSameAuthor(a, b);
}
}

int DisplayedMessages::indexOf(qint64 id) const
{
    const auto found = std::find_if(m_messages.begin(), m_messages.end(), [id](const MessagePtr &message) { return message->id == id; });
    return found == m_messages.end() ? -1 : int(found - m_messages.begin());
}

void DisplayedMessages::open(const MessageList &window)
{
    m_displayedIds = idsOf(window);
    m_isAwaitingFirstLoad = false;
    show(window);
}

bool DisplayedMessages::seed(const MessageList &window, const MergeFacts &facts)
{
    if (m_displayedIds.isEmpty())
        m_displayedIds = idsOf(window);
    if (facts.followsDatabase) {
        m_trace(QStringLiteral("INIT v2-stream-only prov=%1").arg(window.size()));
        return !facts.isLoading && std::exchange(m_isAwaitingFirstLoad, false);
    }
    m_trace(QStringLiteral("INIT prov=%1 prev=%2").arg(window.size()).arg(m_messages.size()));
    show(window);
    if (!window.isEmpty() || !facts.isLoading)
        m_isAwaitingFirstLoad = false;
    return true;
}

DisplayedMessages::Outcome DisplayedMessages::sync(const MessageList &incoming, const MergeFacts &facts)
{
    if (m_anchorMessageId) {
        m_parked = incoming;
        m_displayedIds.unite(idsOf(incoming));
        return {};
    }
    if (facts.isHeld && !m_messages.isEmpty()) {
        m_deferred = incoming;
        return {};
    }
    Outcome outcome;
    MessageList merged = withoutRemoved(incoming, facts);
    outcome.hasVanished = keepVanished(merged, incoming, facts);
    if (!m_locallyRemovedIds.isEmpty())
        m_locallyRemovedIds.intersect(idsOf(incoming));
    if (!merged.isEmpty())
        outcome.newestSeen = merged.constLast()->createdAt;

    const MessageList added = newMessages(merged);
    outcome.gliding = glideInsert(merged, added, facts);
    m_glidingIds.unite({outcome.gliding.begin(), outcome.gliding.end()});
    outcome.opensGlideWindow = !outcome.gliding.isEmpty() || markFirstSent(merged, facts);
    if (outcome.gliding.isEmpty())
        markAppearing(added, facts);
    for (const qint64 id : std::as_const(outcome.gliding)) {
        if (id < 0 && !facts.prefersStillness)
            m_sendFlightIds.insert(id);
    }

    noteSeen(merged);
    if (!merged.isEmpty() || !facts.isLoading)
        m_isAwaitingFirstLoad = false;

    const bool hasSameLength = merged.size() == m_messages.size();
    outcome.reveals = hasSameLength ? facts.followsDatabase && (!merged.isEmpty() || !facts.isLoading) : !merged.isEmpty();
    if (hasSameLength && looksTheSame(merged))
        return outcome;
    if (hasSameLength)
        m_trace(QStringLiteral("SYNC %1→%2").arg(m_messages.size()).arg(merged.size()));
    show(merged);
    outcome.isChanged = true;
    return outcome;
}

DisplayedMessages::Outcome DisplayedMessages::release(const MergeFacts &facts)
{
    if (!m_deferred || facts.isHeld)
        return {};
    const MessageList incoming = *std::exchange(m_deferred, {});
    return sync(incoming, facts);
}

void DisplayedMessages::removeLocally(qint64 id)
{
    m_locallyRemovedIds.insert(id);
}

MessageList DisplayedMessages::withReplies(const MessageList &messages, const MergeFacts &facts) const
{
    const auto lacksReply = [&facts](const MessagePtr &message) {
        return message->replyToId && !message->replyTo && !facts.isRecentlyDeleted(*message->replyToId);
    };
    if (std::none_of(messages.begin(), messages.end(), lacksReply))
        return messages;
    QHash<qint64, MessagePtr> known;
    for (const MessagePtr &message : m_messages)
        known.insert(message->id, message);
    for (const MessagePtr &message : messages)
        known.insert(message->id, message);
    MessageList resolved = messages;
    for (MessagePtr &message : resolved) {
        if (!lacksReply(message) || !known.contains(*message->replyToId))
            continue;
        Message copy = *message;
        copy.replyTo = known.value(*message->replyToId);
        message = std::make_shared<const Message>(std::move(copy));
    }
    return resolved;
}

// It may have been sent since then, and so have got another id.
bool DisplayedMessages::isRemoved(const Message &message, const MergeFacts &facts) const
{
    return m_locallyRemovedIds.contains(message.id) || facts.pendingDeletion.contains(message.id)
        || (!facts.pendingDeletion.isEmpty() && facts.pendingDeletion.contains(formerId(message, facts)));
}

MessageList DisplayedMessages::withoutRemoved(const MessageList &incoming, const MergeFacts &facts) const
{
    if (m_locallyRemovedIds.isEmpty() && facts.pendingDeletion.isEmpty())
        return incoming;
    MessageList merged;
    std::copy_if(incoming.begin(), incoming.end(), std::back_inserter(merged), [&](const MessagePtr &message) {
        return !isRemoved(*message, facts);
    });
    return merged;
}

// The user's own message may be missing for moments while its confirmed copy is on the way.
bool DisplayedMessages::keepVanished(MessageList &merged, const MessageList &incoming, const MergeFacts &facts)
{
    if (m_isAwaitingFirstLoad || m_messages.isEmpty() || incoming.isEmpty())
        return false;
    const QSet<qint64> mergedIds = idsOf(merged);
    QSet<qint64> replacedIds;
    for (const MessagePtr &message : incoming)
        replacedIds.insert(formerId(*message, facts));
    const QDateTime now = Clock::current().now();
    const qsizetype before = merged.size();
    for (const MessagePtr &message : m_messages) {
        const qint64 id = message->id;
        const bool isGone = isRemoved(*message, facts) || facts.isRecentlyDeleted(id)
            || (id < 0 && replacedIds.contains(id));
        if (mergedIds.contains(id) || message->userId != facts.myUserId || isGone
            || m_firstSeenAt.value(id, message->createdAt).msecsTo(now) >= milliseconds(grace).count())
            continue;
        m_trace(QStringLiteral("GRACE keep id=%1 (vanished from emit)").arg(id));
        merged.append(message);
    }
    if (merged.size() == before)
        return false;
    std::stable_sort(merged.begin(), merged.end(), [](const MessagePtr &a, const MessagePtr &b) {
        return a->createdAt != b->createdAt ? a->createdAt < b->createdAt : std::abs(a->id) < std::abs(b->id);
    });
    return true;
}

MessageList DisplayedMessages::newMessages(const MessageList &merged) const
{
    MessageList added;
    if (!m_isAwaitingFirstLoad) {
        std::copy_if(merged.begin(), merged.end(), std::back_inserter(added),
                     [this](const MessagePtr &message) { return !m_displayedIds.contains(message->id); });
    }
    return added;
}

void DisplayedMessages::noteSeen(const MessageList &merged)
{
    m_displayedIds = idsOf(merged);
    const QDateTime now = Clock::current().now();
    for (const qint64 id : std::as_const(m_displayedIds)) {
        if (!m_firstSeenAt.contains(id))
            m_firstSeenAt.insert(id, now);
    }
    if (m_firstSeenAt.size() <= seenLimit)
        return;
    m_firstSeenAt.removeIf([&](const auto &seen) {
        return !m_displayedIds.contains(seen.key()) && seen.value().secsTo(now) > seenSeconds;
    });
}

bool DisplayedMessages::looksTheSame(const MessageList &merged) const
{
    return std::equal(m_messages.begin(), m_messages.end(), merged.begin(), merged.end(),
                      [](const MessagePtr &a, const MessagePtr &b) { return a == b || ::looksTheSame(*a, *b); });
}

// Messages that are equal to the last bit stay the same objects, so that nothing is drawn anew for them.
void DisplayedMessages::show(const MessageList &merged)
{
    QHash<qint64, MessagePtr> known;
    for (const MessagePtr &message : std::as_const(m_messages))
        known.insert(message->id, message);
    m_operations.clear();
    noteOperations(m_messages);
    noteOperations(merged);
    m_messages = merged;
    for (MessagePtr &message : m_messages) {
        const MessagePtr old = known.value(message->id);
        if (old && old != message && *old == *message)
            message = old;
    }
}

void DisplayedMessages::noteOperations(const MessageList &messages)
{
    for (const MessagePtr &message : messages) {
        if (message->isTemporary() && !message->clientOpId().isEmpty())
            m_operations.insert(message->clientOpId(), message->id);
    }
}

qint64 DisplayedMessages::formerId(const Message &message, const MergeFacts &facts) const
{
    if (message.id < 1)
        return 0;
    const qint64 tempId = facts.tempIdForReal(message.id);
    return tempId || m_operations.isEmpty() ? tempId : m_operations.value(message.clientOpId());
}

void DisplayedMessages::enterAnchor(qint64 id, const MessageList &around)
{
    if (!m_anchorMessageId)
        m_parked = m_messages;
    m_anchorMessageId = id;
    m_around = around;
    m_goneIds.clear();
    show(around);
}

void DisplayedMessages::extendAnchor(const MessageList &page, bool isOlder)
{
    MessageList fresh = page;
    fresh.removeIf([known = idsOf(m_around)](const MessagePtr &message) { return known.contains(message->id); });
    m_around = isOlder ? fresh + m_around : m_around + fresh;
    show(isOlder ? fresh + m_messages : m_messages + fresh);
}

bool DisplayedMessages::refreshAnchor(const MessageList &stored, const MergeFacts &facts)
{
    const QSet<qint64> known = idsOf(m_around);
    QHash<qint64, MessagePtr> latest;
    for (const MessagePtr &message : stored) {
        latest.insert(message->id, message);
        const qint64 tempId = formerId(*message, facts);
        if (!known.contains(tempId))
            continue;
        if (known.contains(message->id))
            m_goneIds.insert(tempId);
        else
            latest.insert(tempId, message);                 // it has been sent meanwhile
    }
    for (MessagePtr &message : m_around) {
        if (facts.isRecentlyDeleted(message->id))
            m_goneIds.insert(message->id);
        else if (latest.contains(message->id))
            m_goneIds.remove(message->id);
        message = latest.value(message->id, message);
    }
    MessageList merged = withoutRemoved(m_around, facts);
    merged.removeIf([this](const MessagePtr &message) { return m_goneIds.contains(message->id); });
    if (merged.size() == m_messages.size() && looksTheSame(merged))
        return false;
    show(merged);
    return true;
}

bool DisplayedMessages::isAllGone() const
{
    return std::all_of(m_around.begin(), m_around.end(), [this](const MessagePtr &message) { return m_goneIds.contains(message->id); });
}

void DisplayedMessages::exitAnchor()
{
    if (!std::exchange(m_anchorMessageId, {}))
        return;
    m_around.clear();
    const MessageList parked = std::exchange(m_parked, {});
    if (!parked.isEmpty())
        show(parked);
}

bool DisplayedMessages::reachesParked() const
{
    return !m_parked.isEmpty() && !m_messages.isEmpty() && m_parked.constLast()->id == m_messages.constLast()->id;
}
