/*
 * Carries out what the user does with contacts and groups: ask the service, then bring the chat
 * list and messages in line, then notify. Most actions pass their request to isAccepted(), which
 * turns a failure or a change of session into false, and they touch local state only after true.
 * createGroupChat() differs in that it throws. Contact requests are answered by their own id,
 * which fetchContactRequestId() finds from the user id and keeps in m_requestIds until the request
 * is settled or reset() runs.
 */
#include "people_actions.h"

#include "chat_rooms.h"
#include "services/chat/chat_service.h"
#include "services/chat/contact_service.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

namespace {

void log(const QString &line, bool isError = false)
{
    DebugLogService::instance().log(LogCategory::chat, "[ChatProvider] "_L1 + line, isError);
}

void logFailure(const char *action, const std::exception &error)
{
    log(QLatin1String(action) + " error: "_L1 + QString::fromUtf8(error.what()), true);
}

QString textOf(std::optional<qint64> id)
{
    return id ? QString::number(*id) : u"null"_s;
}

} // namespace

// False has two meanings that callers can't tell apart: the request failed, or it went through but
// the session has changed meanwhile. In both cases the local state must be left alone.
QCoro::Task<bool> PeopleActions::isAccepted(const char *action, QCoro::Task<> request)
{
    const Turn session = m_rooms.session.generation.current();
    try {
        co_await request;
        co_return session.isCurrent();
    } catch (const std::exception &error) {
        logFailure(action, error);
    }
    co_return false;
}

// Contacts

QCoro::Task<std::optional<qint64>> PeopleActions::fetchContactRequestId(qint64 userId)
{
    if (const auto known = m_requestIds.constFind(userId); known != m_requestIds.cend()) {
        log(u"fetchContactRequestId: cached requestId=%1 for userId=%2"_s.arg(*known).arg(userId));
        co_return std::optional(*known);
    }
    log(u"fetchContactRequestId: no cache for userId=%1, fetching from API..."_s.arg(userId));
    const Turn session = m_rooms.session.generation.current();
    try {
        const QList<QJsonObject> requests = co_await m_rooms.services.contacts.getIncomingRequests();
        if (!session.isCurrent())
            co_return std::nullopt;
        log(u"fetchContactRequestId: got %1 incoming requests"_s.arg(requests.size()));
        for (const QJsonObject &request : requests) {
            log("fetchContactRequestId: raw request: "_L1 + request.keys().join(u','));      // the values are somebody's profile
            // The sender may stand in the request itself or inside from_user. A request
            // {"from_user": {"id": 7}, "request_id": 31} is noted as 31 for user 7.
            QJsonValue sender = json::firstOf(request, {"from_user_id", "user_id", "sender_id", "from_id"});
            if (sender.isUndefined())
                sender = json::firstOf(request["from_user"_L1].toObject(), {"id"});
            const QJsonValue id = json::firstOf(request, {"id", "request_id", "contact_request_id"});
            if (!sender.isUndefined() && !id.isUndefined()) {
                const QJsonObject ids{{"sender"_L1, sender}, {"id"_L1, id}};
                // Notes the requests of all senders, not just the one looked for, so that the next
                // question about another of them needs no request.
                noteContactRequest(json::requiredInt(ids, "sender"), json::requiredInt(ids, "id"));
            }
        }
    } catch (const std::exception &error) {
        logFailure("fetchContactRequestId", error);
        co_return std::nullopt;
    }
    const auto found = m_requestIds.constFind(userId);
    const auto requestId = found == m_requestIds.cend() ? std::nullopt : std::optional(*found);
    log(u"fetchContactRequestId: result for userId=%1 => requestId=%2"_s.arg(userId).arg(textOf(requestId)));
    co_return requestId;
}

// The parameter of the inner function is a copy: chats in the list are shared as const, so a
// change means handing a new one to patchChat().
void PeopleActions::setContactStatus(const ChatPtr &chat, const QString &status)
{
    m_rooms.list.patchChat(chat->id, [&status](Chat chat) {
        chat.contactStatus = status;
        return chat;
    });
}

void PeopleActions::markContactAccepted(qint64 userId)
{
    if (const ChatPtr chat = m_rooms.list.getChatByUserId(userId)) {
        setContactStatus(chat, u"accepted"_s);
        showAcceptedBanner(chat->id);
    }
}

void PeopleActions::erasePersonalChats(qint64 userId)
{
    for (const ChatPtr &chat : m_rooms.list.table().personalChatsWith(userId))
        m_rooms.list.eraseChat(chat->id);
}

QCoro::Task<bool> PeopleActions::acceptContactFromChat(qint64 userId)
{
    const Turn session = m_rooms.session.generation.current();
    const auto requestId = co_await fetchContactRequestId(userId);
    // Needed because a null id also comes from an ended session: without this check, the fallback
    // below would send addContact() in the name of the next account.
    if (!session.isCurrent())
        co_return false;
    if (requestId)
        log(u"acceptContactFromChat: accepting requestId=%1 for userId=%2"_s.arg(*requestId).arg(userId));
    else
        log(u"acceptContactFromChat: requestId is NULL, using addContact fallback for userId=%1"_s.arg(userId));
    ContactService &contacts = m_rooms.services.contacts;
    // Without a known request, adding the person as a contact takes the place of accepting.
    auto accepted = isAccepted("acceptContactFromChat", requestId ? contacts.acceptRequest(*requestId) : contacts.addContact(userId));
    const bool isDone = co_await accepted;
    if (!isDone)
        co_return false;
    // The id is used up; left in the cache, it would be sent again for a later request from the
    // same person.
    forgetContactRequest(userId);
    markContactAccepted(userId);
    m_rooms.notify();
    co_return true;
}

QCoro::Task<bool> PeopleActions::rejectContactFromChat(qint64 userId)
{
    const auto requestId = co_await fetchContactRequestId(userId);
    // Here there is no fallback as in acceptContactFromChat(): without an id there is nothing to
    // reject.
    if (!requestId)
        co_return false;
    auto rejected = isAccepted("rejectContactFromChat", m_rooms.services.contacts.rejectRequest(*requestId));
    const bool isDone = co_await rejected;
    if (!isDone)
        co_return false;
    forgetContactRequest(userId);
    if (const ChatPtr chat = m_rooms.list.getChatByUserId(userId))
        setContactStatus(chat, u"none"_s);
    m_rooms.notify();
    co_return true;
}

QCoro::Task<bool> PeopleActions::blockUserFromChat(qint64 userId)
{
    auto blocked = isAccepted("blockUserFromChat", m_rooms.services.contacts.blockUser(userId));
    const bool isDone = co_await blocked;
    if (!isDone)
        co_return false;
    forgetContactRequest(userId);
    // Blocking removes all personal chats with the person, where rejecting only sets the status of
    // one to "none".
    erasePersonalChats(userId);
    m_rooms.notify();
    co_return true;
}

// Groups

QCoro::Task<Chat> PeopleActions::createGroupChat(QString name, QList<qint64> userIds)
{
    const Turn session = m_rooms.session.generation.current();
    QStringList ids;
    for (const qint64 userId : userIds)
        ids.append(QString::number(userId));
    log(u"createGroupChat: name=\"%1\", userIds=[%2]"_s.arg(name, ids.join(", "_L1)));
    try {
        const Chat chat = co_await m_rooms.services.chats.createGroupChat(name, userIds);
        log(u"createGroupChat OK: chatId=%1"_s.arg(chat.id));
        // If the session has changed, the group exists but belongs to another account's list: it
        // is still returned, yet neither listed nor subscribed to.
        if (session.isCurrent()) {
            m_rooms.list.insertChat(chat);
            m_rooms.services.socket.subscribeToChat(chat.id);
            m_rooms.notify();
        }
        co_return Chat(chat);
    } catch (const std::exception &error) {
        DebugLogService::error("createGroupChat: "_L1 + QString::fromUtf8(error.what()));
        // Passed on because the caller expects a Chat, and there is none to return.
        throw;
    }
}

QCoro::Task<bool> PeopleActions::addGroupMembers(qint64 chatId, QList<qint64> userIds)
{
    auto added = isAccepted("addGroupMembers", m_rooms.services.chats.addMembers(chatId, userIds));
    const bool isDone = co_await added;
    if (isDone)
        co_await m_rooms.list.refreshChatInfo(chatId);
    co_return isDone;
}

QCoro::Task<bool> PeopleActions::toggleGroupMemberMute(qint64 chatId, qint64 userId)
{
    auto toggled = isAccepted("toggleGroupMemberMute", m_rooms.services.chats.toggleMemberMute(chatId, userId));
    const bool isDone = co_await toggled;
    if (isDone)
        co_await m_rooms.list.refreshChatInfo(chatId);
    co_return isDone;
}

QCoro::Task<bool> PeopleActions::removeGroupMember(qint64 chatId, qint64 userId)
{
    auto removed = isAccepted("removeGroupMember", m_rooms.services.chats.removeMember(chatId, userId));
    const bool isDone = co_await removed;
    if (!isDone)
        co_return false;
    const bool isListed = m_rooms.list.patchChat(chatId, [userId](Chat chat) {
        chat.members.removeIf([userId](const User &member) { return member.id == userId; });
        // Counted anew rather than lowered by one: if the member is already gone from the list,
        // the number isn't reduced a second time.
        chat.membersCount = int(chat.members.size());
        return chat;
    });
    if (isListed)
        m_rooms.notify();
    co_return true;
}

QCoro::Task<bool> PeopleActions::updateGroupChat(qint64 chatId, GroupChange change)
{
    const Turn session = m_rooms.session.generation.current();
    std::optional<Chat> updated;
    try {
        ChatService::GroupChange request{change.name, change.description, change.isPublic};
        updated = co_await m_rooms.services.chats.updateGroupChat(chatId, request);
    } catch (const std::exception &error) {
        logFailure("updateGroupChat", error);
    }
    // `updated` is empty when the request threw, so one check covers failure and a changed
    // session.
    if (!updated || !session.isCurrent())
        co_return false;
    m_rooms.list.patchChat(chatId, [&](Chat chat) {
        // Null means that the answer doesn't mention the field, so the old value stays. An empty
        // text isn't null and does replace it, which is how a description gets cleared.
        if (!updated->name.isNull())
            chat.name = updated->name;
        if (!updated->description.isNull())
            chat.description = updated->description;
        if (!updated->avatar.isNull())
            chat.avatar = updated->avatar;
        // Taken from what was asked for, not from the answer; if the change didn't mention it, the
        // chat keeps its value.
        chat.isPublic = change.isPublic.value_or(chat.isPublic);
        return chat;
    });
    m_rooms.notify();
    co_return true;
}

QCoro::Task<QString> PeopleActions::uploadGroupAvatar(qint64 chatId, QString path)
{
    const Turn session = m_rooms.session.generation.current();
    QString url;
    log(u"uploadGroupAvatar: chatId=%1, file=%2"_s.arg(QString::number(chatId), path));
    try {
        url = co_await m_rooms.services.chats.uploadGroupAvatar(chatId, path);
        log("uploadGroupAvatar result: "_L1 + url);
    } catch (const std::exception &error) {
        logFailure("uploadGroupAvatar", error);
    }
    // After a change of session the address is still returned, since the upload itself worked, but
    // no chat is patched.
    if (url.isNull() || !session.isCurrent())
        co_return QString(url);
    const bool isListed = m_rooms.list.patchChat(chatId, [&url](Chat chat) {
        chat.avatar = url;
        return chat;
    });
    if (isListed)
        m_rooms.notify();
    co_return QString(url);
}

// The common end of deleting and leaving. It notifies last, so callers have to take the chat off
// the list first; otherwise listeners would still find it there.
void PeopleActions::leave(qint64 chatId)
{
    m_rooms.messages.dropChat(chatId);
    m_rooms.services.socket.unsubscribeFromChat(chatId);
    m_rooms.notify();
}

QCoro::Task<bool> PeopleActions::deleteGroupChat(qint64 chatId)
{
    auto deleted = isAccepted("deleteGroupChat", m_rooms.services.chats.deleteChat(chatId));
    const bool isDone = co_await deleted;
    if (!isDone)
        co_return false;
    m_rooms.list.eraseChat(chatId);
    leave(chatId);
    co_return true;
}

QCoro::Task<bool> PeopleActions::leaveGroup(qint64 chatId)
{
    auto left = isAccepted("leaveGroup", m_rooms.services.chats.leaveGroup(chatId));
    const bool isDone = co_await left;
    if (!isDone)
        co_return false;
    m_rooms.list.removeChat(chatId);
    leave(chatId);
    co_return true;
}

void PeopleActions::decrementJoinRequests(qint64 chatId)
{
    const ChatPtr chat = m_rooms.list.getChat(chatId);
    // Keeps the count from falling below zero: 1 becomes 0, and a further call changes nothing and
    // sends no notice.
    if (!chat || chat->pendingJoinRequests < 1)
        return;
    m_rooms.list.patchChat(chatId, [](Chat chat) {
        --chat.pendingJoinRequests;
        return chat;
    });
    m_rooms.notify();
}

void PeopleActions::reset()
{
    // Request ids belong to one account; kept, they would be used for the next one without asking
    // the service.
    m_requestIds.clear();
    m_acceptedBanners.clear();
}
