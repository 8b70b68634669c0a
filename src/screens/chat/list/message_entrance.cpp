#include "displayed_messages.h"

#include "providers/chat/messages/album.h"
#include "utils/clock.h"
#include "widgets/list/glide_insert_controller.h"

namespace {
constexpr qreal nearEnd = 50;
constexpr int manyAtOnce = 12;
constexpr int markedOfMany = 3;
constexpr int recentSeconds = 15;
}

// The newest messages that glide in: those that are inserted, when they come after all others and nothing else has
// changed. Else none.
QList<qint64> DisplayedMessages::glideInsert(const MessageList &merged, const MessageList &added, const MergeFacts &facts) const
{
    if (added.isEmpty() || added.size() > GlideInsertController::mostRows || m_messages.isEmpty())
        return {};
    if ((facts.offset >= nearEnd && !facts.isTakingIn) || facts.isDragged)
        return {};
    if (facts.isCoasting && !std::all_of(added.begin(), added.end(), [](const MessagePtr &message) { return message->isTemporary(); }))
        return {};

    QHash<qint64, qint64> replaced;                             // temporary ids, by the ids that took their place
    QList<qint64> inserted;
    const auto isAmong = [](const MessageList &messages, qint64 id) {
        return std::any_of(messages.rbegin(), messages.rend(), [id](const MessagePtr &message) { return message->id == id; });
    };
    for (const MessagePtr &message : added) {
        const qint64 tempId = formerId(*message, facts);
        if (tempId == 0)
            inserted.append(message->id);
        else if (isAmong(m_messages, tempId) && !isAmong(merged, tempId))
            replaced.insert(message->id, tempId);
        else
            return {};
    }
    const qsizetype kept = merged.size() - inserted.size();
    if (inserted.isEmpty() || kept > m_messages.size())
        return {};
    const auto isContinued = [&](const MessagePtr &before, const MessagePtr &now) {
        return before->id == now->id || replaced.value(now->id) == before->id;
    };
    const auto isInserted = [&](const MessagePtr &message) { return inserted.contains(message->id); };
    if (!std::equal(m_messages.end() - kept, m_messages.end(), merged.begin(), merged.begin() + kept, isContinued)
        || !std::all_of(merged.begin() + kept, merged.end(), isInserted))
        return {};
    const MessageList album = albumsAmong(merged).value(merged[kept]->id);
    const bool growsAlbum = !album.isEmpty() && album.first() != merged[kept];          // which has a row already
    return growsAlbum ? QList<qint64>() : inserted;
}

// The first messages of a chat fly out of the composer. Answers whether there are any.
bool DisplayedMessages::markFirstSent(const MessageList &merged, const MergeFacts &facts)
{
    if (!m_messages.isEmpty() || facts.prefersStillness)
        return false;
    bool hasAny = false;
    for (const MessagePtr &message : merged) {
        if (!message->isTemporary() || message->status != MessageStatus::sending || m_displayedIds.contains(message->id))
            continue;
        m_sendFlightIds.insert(message->id);
        m_glidingIds.insert(message->id);
        hasAny = true;
    }
    return hasAny;
}

// Of many messages that come at once only the user's own and a few recent ones are seen to come.
void DisplayedMessages::markAppearing(const MessageList &added, const MergeFacts &facts)
{
    const QDateTime now = Clock::current().now();
    int marked = 0;
    for (auto next = added.rbegin(); next != added.rend(); ++next) {
        const Message &message = **next;
        if (const qint64 tempId = formerId(message, facts); tempId != 0 && m_displayedIds.contains(tempId))
            continue;
        const bool isUnsent = message.userId == facts.myUserId && (message.isTemporary() || message.status == MessageStatus::sending);
        if (added.size() > manyAtOnce && !isUnsent) {
            if (marked >= markedOfMany || message.createdAt.msecsTo(now) > recentSeconds * 1000)
                continue;
            ++marked;
        }
        m_appearIds.insert(message.id);
    }
}

void DisplayedMessages::closeGlideWindow()
{
    m_glidingIds.clear();
    m_sendFlightIds.clear();
}

bool DisplayedMessages::onGlideSkipped(const QList<qint64> &ids, const std::function<bool(qint64)> &isBuilt)
{
    bool isChanged = false;
    for (const qint64 id : m_messages.isEmpty() ? QList<qint64>() : ids) {
        m_glidingIds.remove(id);
        if (isBuilt(id))
            continue;
        m_sendFlightIds.remove(id);
        if (indexOf(id) >= 0)
            m_appearIds.insert(id);
        isChanged = true;
    }
    return isChanged;
}
