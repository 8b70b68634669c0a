/*
 * Loads those who wait to join a group and carries out the decisions about them. fetch() fills the
 * list; decide() starts send(), which asks a second time if the first answer may have been lost,
 * then takes the row away and sets the group's count of waiting requests right. Decisions can be
 * made while a list is being loaded, so m_decided holds back those that the answer still contains.
 * The group's id has to be set before load().
 */
#include "join_requests.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/group_actions.h"
#include "providers/session_providers.h"
#include "screens/groups/group_notices.h"
#include "services/groups/group_service.h"
#include "services/transport/refusal.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/clock.h"
#include "widgets/engine/engine_object.h"

using namespace Qt::StringLiterals;

void JoinRequests::load()
{
    inBackground(fetch());
}

QCoro::Task<> JoinRequests::fetch()
{
    const Turn load = m_loads.next();
    GroupService service(engineObject<SessionProviders>(qmlEngine(this))->api);
    m_isLoading = true;
    m_error.clear();
    // Only decisions made during the wait below matter for this answer, so the earlier ones are
    // forgotten.
    m_decided.clear();
    emit changed();

    QList<QJsonObject> answer;
    QString error;
    try {
        answer = co_await service.getJoinRequests(m_groupId);
    } catch (const std::exception &failure) {
        // The answer stays empty then, so the old rows go and the error stands alone.
        error = GroupNotices::textOf(failure);
    }
    if (!load.isCurrent())
        co_return;
    m_requests.clear();
    for (const QJsonObject &json : answer) {
        if (const auto request = JoinRequest::of(json, Clock::current().now()))
            m_requests.append(*request);
    }
    showUndecided();
    m_error = error;
    m_isLoading = false;
    emit changed();
    // Nobody is told of what another administrator has turned down.
    ChatList &list = engineObject<SessionProviders>(qmlEngine(this))->chat.list();
    const ChatPtr group = list.getChat(m_groupId);
    // After a failure the empty list says nothing about the count, so it isn't compared.
    if (error.isEmpty() && group && group->pendingJoinRequests != m_requests.size())
        inBackground(list.refreshChatInfo(m_groupId));
}

void JoinRequests::showUndecided()
{
    m_requests.removeIf([this](const JoinRequest &request) { return m_decided.contains(request.id); });
    m_rows.show(m_requests);
}

void JoinRequests::decide(qint64 requestId, bool isApproved)
{
    // A second press while the first is under way does nothing.
    if (!m_beingDecided.contains(requestId))
        inBackground(send(requestId, isApproved));
}

QCoro::Task<> JoinRequests::send(qint64 requestId, bool isApproved)
{
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    ChatProvider &chats = providers.chat;
    const Turn life = m_life.current();
    const GroupNotices notices(*this);
    // Kept here, as the property may change during the waits.
    const qint64 groupId = m_groupId;
    const QString action = isApproved ? u"approve"_s : u"reject"_s;
    GroupService service(providers.api);
    // Reads m_requests, so after a wait it may be called only once `life` is known to be current.
    const auto countsMore = [&] {
        const ChatPtr group = chats.list().getChat(groupId);
        return group && group->pendingJoinRequests > m_requests.size();
    };
    // With 3 counted and 3 listed this is false; one decision leaves 2 rows, and the count is
    // lowered if it is still 3 but not if it is 2 already. With 4 counted and 3 listed, both 4 and
    // 3 exceed the 2 rows, so the comparison couldn't tell, and an approval has the group read
    // anew instead.
    const bool isListBehind = countsMore();                 // more have asked since it was loaded

    m_beingDecided.insert(requestId);
    QString refusal;
    bool isDecided = false, isSettled = false;              // settled: by another administrator
    for (bool isRepeated : {false, true}) {                 // after a lost answer
        try {
            co_await service.handleJoinRequest(groupId, requestId, action);
            isDecided = true;
            break;
        } catch (const std::exception &error) {
            const std::exception_ptr failure = std::current_exception();
            // A 404 at the repeat means that the first attempt went through, so it counts as
            // decided here. At the first attempt it means that somebody else was quicker.
            const bool isGone = refusalStatus(failure) == 404;
            refusal = GroupNotices::textOf(error);
            isDecided = isGone && isRepeated;
            isSettled = isGone && !isRepeated;
            // A failure that leaves no doubt isn't tried again.
            if (!mayBeDone(failure))
                break;
        }
        if (!notices.counts())
            co_return;
    }
    // Also after a failure, so that the request can be decided once more.
    if (life.isCurrent())
        m_beingDecided.remove(requestId);
    if (!isDecided && !isSettled)
        notices.complain(refusal);
    if (!notices.counts() || (!isDecided && !isSettled))
        co_return;
    // The rows are gone with the page, but the chat list still needs the new count.
    if (!life.isCurrent()) {
        co_await chats.list().refreshChatInfo(groupId);
        co_return;
    }
    m_decided.insert(requestId);
    showUndecided();
    // Which way the other decision went isn't known, so the group is read anew instead of counted
    // down.
    if (isSettled) {
        notices.say(fixedText<"joinRequestSettled">());
        inBackground(chats.list().refreshChatInfo(groupId));
        co_return;
    }
    // The news of the new member may have been quicker, and have brought the lower count already.
    if (isApproved && isListBehind)
        inBackground(chats.list().refreshChatInfo(groupId));
    else if (countsMore())
        chats.groups().decrementJoinRequests(groupId);
    notices.say(isApproved ? fixedText<"joinRequestApproved">() : fixedText<"joinRequestRejected">());
}
