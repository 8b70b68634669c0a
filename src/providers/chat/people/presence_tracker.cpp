/*
 * Holds what is known of people's online status, fed from two sides: events through
 * handleUserStatusChanged() and answers to requests through takeAnswer(). Both end in store(),
 * which steadies the device, tells whether anything changed and keeps m_players in step with
 * m_statuses. Each request takes a number from m_questions, and m_told keeps the number reached at
 * a person's latest event, so that a late answer can't replace newer news. After waiting, requests
 * check the session's generation and drop what belongs to an earlier one.
 */
#include "presence_tracker.h"

#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "services/transport/api_service.h"
#include "utils/json.h"
#include "utils/waiting.h"

#include <QDebug>

using namespace std::chrono_literals;

static constexpr milliseconds pollInterval = 30s;
static constexpr milliseconds deviceChangeDelay = 40s;
static constexpr int usersPerRequest = 50;

std::optional<UserStatus> PresenceTracker::getUserStatus(qint64 userId) const
{
    // Remembered even when nothing is known yet: a later event about this person then brings a
    // notice at once instead of the delayed one.
    m_lookedAt.insert(userId);
    const auto stored = m_statuses.constFind(userId);
    if (stored == m_statuses.constEnd())
        return std::nullopt;
    UserStatus status = *stored;
    // Without a connection nobody can be vouched for, so the copy says offline. The stored status
    // stays as it was and shows again once the session is back.
    if (status.online && m_parts.session.isOffline) {
        status.online = status.isSmart = false;
        status.device.clear();
    }
    return status;
}

bool PresenceTracker::isPlayedIn(qint64 chatId) const
{
    return std::any_of(m_players.cbegin(), m_players.cend(), [this, chatId](qint64 userId) {
        const auto status = m_statuses.constFind(userId);
        return status != m_statuses.constEnd() && status->activeGame && status->activeGame->chatId == chatId;
    });
}

// What is known of people

// People who use two devices at once would flicker between them: a new device is believed after a while.
UserStatus PresenceTracker::withDeviceHysteresis(UserStatus status)
{
    const auto old = m_statuses.constFind(status.userId);
    // Going offline, coming online or returning to the known device takes effect at once and
    // forgets a pending change, so the waiting time starts from zero next time.
    if (old == m_statuses.constEnd() || !old->online || !status.online || old->device == status.device) {
        m_deviceChanges.remove(status.userId);
        return status;
    }
    const milliseconds now = Clock::current().elapsed();
    const auto change = m_deviceChanges.constFind(status.userId);
    // Say the phone is known and the desktop is first reported at 100 s: the phone stays. At 130 s
    // only 30 s have passed, so it still stays; a report at 160 s is believed. A third device in
    // between starts the wait anew. Nothing happens by time alone, it takes another report.
    if (change == m_deviceChanges.constEnd() || change->device != status.device) {
        m_deviceChanges.insert(status.userId, {now, status.device});
    } else if (now - change->at >= deviceChangeDelay) {
        m_deviceChanges.erase(change);
        return status;
    }
    // Only the device is held back; the rest of the new status goes through.
    status.device = old->device;
    return status;
}

bool PresenceTracker::store(UserStatus status, Storing storing)
{
    // Comes before the comparison, so that a device not yet believed doesn't count as a change.
    status = withDeviceHysteresis(status);
    const auto old = m_statuses.constFind(status.userId);
    const bool looksTheSame = old != m_statuses.constEnd() && old->online == status.online
        && old->isSmart == status.isSmart && old->device == status.device && old->activeGame == status.activeGame;
    // Fields outside the comparison are dropped here with WhenChanged; Always writes them too,
    // though nothing looks different.
    if (looksTheSame && storing == WhenChanged)
        return false;
    m_statuses.insert(status.userId, status);
    if (status.activeGame)
        m_players.insert(status.userId);
    else
        m_players.remove(status.userId);
    return true;
}

// What an event has told since the question is newer.
bool PresenceTracker::takeAnswer(const UserStatus &status, int question, Storing storing)
{
    // If an event comes after question 3 was put, m_told holds 3 and answer 3 is refused, while
    // answer 4 is taken. People without an event count as 0, below the first question, which is 1.
    return m_told.value(status.userId) < question && store(status, storing);
}

// The service tells of everybody who is signed in. Those whom nothing here shows change nothing on the screen, unless they
// play in one of the chats. One notice for all of them follows later: it also lets "5 minutes ago" grow older.
void PresenceTracker::handleUserStatusChanged(const SocketEvent &event)
{
    const auto userId = json::looseInt(event.data["user_id"]);
    if (!userId || m_parts.session.isMe(*userId))
        return;
    QJsonObject data = event.data;
    data["user_id"] = *userId;              // it may come as text
    // Noted before store(), since even an event that changes nothing is newer than the answers
    // still under way.
    m_told.insert(*userId, m_questions);
    // Read before store(), which takes the person out of m_players when the game is over; that end
    // has to be shown as well.
    const bool hasPlayed = m_players.contains(*userId);
    if (!store(UserStatus::fromJson(data)))
        return;
    // An active timer is left alone, so a steady stream of events can't push the notice back for
    // ever.
    if (hasPlayed || m_players.contains(*userId) || m_lookedAt.contains(*userId))
        m_parts.notify();
    else if (!m_strangersNotice.isActive())
        m_strangersNotice.start(pollInterval, [this] { m_parts.notify(); });
}

void PresenceTracker::setSmart(qint64 userId, bool isSmart)
{
    // Creates an entry for an unknown person, whose default userId gives it away below. Nothing is
    // notified here.
    UserStatus &status = m_statuses[userId];
    if (status.userId != userId) {          // not heard of before
        status.userId = userId;
        status.online = true;
    }
    status.isSmart = isSmart;
}

// Asking for people

ChatPtr PresenceTracker::chatOrSelf(qint64 chatId) const
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    return chat ? chat : m_parts.list.selfChat();
}

void PresenceTracker::startStatusPolling(qint64 chatId)
{
    m_chatPoll.startRepeating(pollInterval, [this, chatId] { poll(chatId); });
    poll(chatId);
}

void PresenceTracker::poll(qint64 chatId)
{
    if (!m_parts.session.isAppFocused)      // it begins anew when somebody looks
        return;
    const ChatPtr chat = chatOrSelf(chatId);
    if (chat && chat->isGroup())
        fetchGroupMemberStatuses(chat);
    else if (chat)
        fetchChatUserStatus(chat);
}

QCoro::Task<> PresenceTracker::fetchChatUserStatus(ChatPtr chat)
{
    const User *other = chat->otherMember(m_parts.session.currentUserId);
    // In a personal chat the other's status is asked for only once the contact is accepted.
    if (!other || (chat->isPersonal() && chat->contactStatus != u"accepted"))
        co_return;
    const Turn generation = m_parts.session.generation.current();
    const int question = ++m_questions;
    try {
        const QJsonObject answer = co_await m_parts.services.api.getUserStatus(other->id);
        if (!generation.isCurrent())
            co_return;
        // Always, so that fields which store() doesn't compare are brought up to date as well.
        takeAnswer(UserStatus::fromJson(answer), question, Always);
        m_parts.notify();
    } catch (const std::exception &failure) {
        qWarning("Failed to fetch user status: %s", failure.what());
    }
}

// A large group takes several requests. Those for the open chat end when it is left, or out of sight.
QCoro::Task<> PresenceTracker::fetchGroupMemberStatuses(ChatPtr chat)
{
    // A round of several requests can outlast the poll interval; the next tick then finds the mark
    // and leaves.
    if (m_groupsBeingAsked.contains(chat->id))
        co_return;
    m_groupsBeingAsked.insert(chat->id);
    const ChatSession &session = m_parts.session;
    const Turn generation = session.generation.current();
    const bool isForOpenChat = session.activeChatId == chat->id;
    QList<qint64> userIds;
    for (const User &member : chat->members) {
        if (!session.isMe(member.id))
            userIds.append(member.id);
    }
    qsizetype asked = 0;
    // With 120 others the rounds take 50, 50 and 20, and `asked` ends at 150. A group that wasn't
    // open at the start isn't bound to the open chat, only to the app's focus.
    while (asked < userIds.size() && session.isAppFocused && (!isForOpenChat || session.activeChatId == chat->id)) {
        co_await fetchStatuses(userIds.mid(asked, usersPerRequest), Always);
        if (!generation.isCurrent())
            co_return;
        asked += usersPerRequest;
    }
    m_groupsBeingAsked.remove(chat->id);
    // Broken off before everybody was asked: the former count stays rather than one from partly
    // old statuses.
    if (asked < userIds.size())
        co_return;
    const auto isOnline = [this](qint64 userId) { return m_statuses.value(userId).online; };
    // Leaves out the user's own account, which was never put into userIds.
    m_groupOnlineCounts[chat->id] = int(std::count_if(userIds.cbegin(), userIds.cend(), isOnline));
    m_parts.notify();
}

void PresenceTracker::startChatListStatusPolling()
{
    m_listPoll.startRepeating(pollInterval, [this] { fetchChatListStatuses(); });
    fetchChatListStatuses();
}

// Of those further down events tell, but not of who left during a break.
void PresenceTracker::fetchChatListStatuses()
{
    // Taken and cleared in one step, so the longer round happens once after each break.
    const bool isAfterBreak = std::exchange(m_isAfterBreak, false);
    const ChatPtr self = m_parts.list.selfChat();
    QList<qint64> userIds;
    for (const ChatPtr &chat : m_parts.list.chats()) {
        const bool isFurtherDown = userIds.size() >= usersPerRequest;
        if (isFurtherDown && !isAfterBreak)
            break;
        if (chat->isGroup() || (self && chat->id == self->id))
            continue;
        const User *other = chat->otherMember(m_parts.session.currentUserId);
        // The first 50 people are asked about in any case. After a break those further down follow
        // if they are stored as online, since their leaving may have been missed: 30 of them make
        // 80 ids, sent as 50 and 30.
        if (other && (!isFurtherDown || m_statuses.value(other->id).online) && !userIds.contains(other->id))
            userIds.append(other->id);
    }
    // Not awaited: the requests run side by side, each with its own question number and its own
    // notice.
    for (qsizetype first = 0; first < userIds.size(); first += usersPerRequest)
        fetchStatuses(userIds.mid(first, usersPerRequest));
}

QCoro::Task<> PresenceTracker::fetchStatuses(QList<qint64> userIds, Storing storing)
{
    const Turn generation = m_parts.session.generation.current();
    const int question = ++m_questions;
    try {
        const QList<QJsonObject> answer = co_await withLimit(m_parts.services.api.getUserStatusesBatch(userIds), 8s);
        if (!generation.isCurrent())
            co_return;
        bool hasChanged = false;
        for (const QJsonObject &entry : answer) {
            // An entry that can't be read is passed over, and the rest of the answer still counts.
            if (const auto status = json::readable<UserStatus>(entry))
                hasChanged |= takeAnswer(*status, question, storing);
        }
        if (hasChanged)
            m_parts.notify();
    } catch (const std::exception &failure) {
        qWarning("[ChatProvider] _fetchChatListStatuses error: %s", failure.what());
    }
}

void PresenceTracker::reset()
{
    // m_questions goes on counting, and with m_told empty each later answer is again newer than
    // what is remembered.
    m_statuses.clear();
    m_players.clear();
    m_deviceChanges.clear();
    m_told.clear();
    m_isAfterBreak = false;
    m_groupOnlineCounts.clear();
    m_groupsBeingAsked.clear();
    m_listPoll.stop();
    m_strangersNotice.stop();
    stopStatusPolling();
    m_signals.reset();
}

// Unlike reset(), this leaves the known statuses in place.
void PresenceTracker::stop()
{
    m_listPoll.stop();
    m_strangersNotice.stop();
    stopStatusPolling();
    m_signals.reset();
    stopFocusHeartbeat();
}
