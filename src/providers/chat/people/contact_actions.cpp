/*
 * Answers contact requests from within a chat: accept, reject or block goes to the contact
 * service, and the chat list changes once the service has agreed. Accepting and rejecting both
 * begin with fetchContactRequestId, which finds the request behind a user id in m_requestIds or,
 * failing that, among the incoming requests of the service. A Turn taken before that wait tells
 * afterwards whether the session is still the same. After a success the order is to forget the
 * request id, patch the chat, then notify.
 */
#include "contact_actions.h"

#include "accepted_request.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "services/chat/contact_service.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

static QString textOf(std::optional<qint64> id)
{
    return id ? QString::number(*id) : u"null"_s;
}

QCoro::Task<std::optional<qint64>> ContactActions::fetchContactRequestId(qint64 userId)
{
    // A known id is answered without asking the service, so it stays in use until it is
    // overwritten, forgotten or cleared.
    if (const auto known = m_requestIds.constFind(userId); known != m_requestIds.cend()) {
        logChat(u"fetchContactRequestId: cached requestId=%1 for userId=%2"_s.arg(*known).arg(userId));
        co_return std::optional(*known);
    }
    logChat(u"fetchContactRequestId: no cache for userId=%1, fetching from API..."_s.arg(userId));
    const Turn session = m_parts.session.generation.current();
    try {
        const QList<QJsonObject> requests = co_await m_parts.services.contacts.getIncomingRequests();
        // A reply that comes after the session has changed must not fill the map, which by then
        // belongs to the next session.
        if (!session.isCurrent())
            co_return std::nullopt;
        logChat(u"fetchContactRequestId: got %1 incoming requests"_s.arg(requests.size()));
        for (const QJsonObject &request : requests) {
            logChat("fetchContactRequestId: raw request: "_L1 + request.keys().join(u','));      // the values are somebody's profile
            // The sender may be flat or nested. {"id": 7, "from_user": {"id": 42}} has none of
            // these four keys, so 42 is taken from from_user, and the pair 42 to 7 is noted.
            QJsonValue sender = json::firstOf(request, {"from_user_id", "user_id", "sender_id", "from_id"});
            if (sender.isUndefined())
                sender = json::firstOf(request["from_user"_L1].toObject(), {"id"});
            const QJsonValue id = json::firstOf(request, {"id", "request_id", "contact_request_id"});
            if (!sender.isUndefined() && !id.isUndefined()) {
                const QJsonObject ids{{"sender"_L1, sender}, {"id"_L1, id}};
                // Each complete request is noted, not just the one of userId, so later calls for
                // other senders are answered from the map. Of two requests by one sender the later
                // in the list wins.
                noteContactRequest(json::requiredInt(ids, "sender"), json::requiredInt(ids, "id"));
            }
        }
    } catch (const std::exception &error) {
        logRefusal("fetchContactRequestId", error);
        // To the caller a failed fetch looks like no request at all: accepting then falls back to
        // addContact, rejecting ends with false.
        co_return std::nullopt;
    }
    const auto found = m_requestIds.constFind(userId);
    const auto requestId = found == m_requestIds.cend() ? std::nullopt : std::optional(*found);
    logChat(u"fetchContactRequestId: result for userId=%1 => requestId=%2"_s.arg(userId).arg(textOf(requestId)));
    co_return requestId;
}

void ContactActions::setContactStatus(const ChatPtr &chat, const QString &status)
{
    m_parts.list.patchChat(chat->id, [&status](Chat chat) {
        chat.contactStatus = status;
        return chat;
    });
}

void ContactActions::markContactAccepted(qint64 userId)
{
    // A user without a listed personal chat gets neither status nor banner, and nothing is kept
    // for later.
    if (const ChatPtr chat = m_parts.list.getChatByUserId(userId)) {
        setContactStatus(chat, u"accepted"_s);
        showAcceptedBanner(chat->id);
    }
}

QCoro::Task<bool> ContactActions::acceptContactFromChat(qint64 userId)
{
    const Turn session = m_parts.session.generation.current();
    const auto requestId = co_await fetchContactRequestId(userId);
    if (!session.isCurrent())
        co_return false;
    if (requestId)
        logChat(u"acceptContactFromChat: accepting requestId=%1 for userId=%2"_s.arg(*requestId).arg(userId));
    else
        logChat(u"acceptContactFromChat: requestId is NULL, using addContact fallback for userId=%1"_s.arg(userId));
    ContactService &contacts = m_parts.services.contacts;
    // With a request id that very request is accepted; without one the user is added as a contact,
    // which needs only the user id.
    auto accepted = isAccepted(m_parts.session, "acceptContactFromChat", requestId ? contacts.acceptRequest(*requestId) : contacts.addContact(userId));
    const bool isDone = co_await accepted;
    if (!isDone)
        co_return false;
    // The request has been answered. Left in the map, its id would be used again for the next
    // request of the same user.
    forgetContactRequest(userId);
    markContactAccepted(userId);
    m_parts.notify();
    co_return true;
}

QCoro::Task<bool> ContactActions::rejectContactFromChat(qint64 userId)
{
    const Turn session = m_parts.session.generation.current();
    const auto requestId = co_await fetchContactRequestId(userId);
    // Unlike accepting, this has no fallback: without a request id there is nothing to reject, and
    // the service is not asked.
    if (!session.isCurrent() || !requestId)
        co_return false;
    auto rejected = isAccepted(m_parts.session, "rejectContactFromChat", m_parts.services.contacts.rejectRequest(*requestId));
    const bool isDone = co_await rejected;
    if (!isDone)
        co_return false;
    forgetContactRequest(userId);
    if (const ChatPtr chat = m_parts.list.getChatByUserId(userId))
        setContactStatus(chat, u"none"_s);
    m_parts.notify();
    co_return true;
}

QCoro::Task<bool> ContactActions::blockUserFromChat(qint64 userId)
{
    auto blocked = isAccepted(m_parts.session, "blockUserFromChat", m_parts.services.contacts.blockUser(userId));
    const bool isDone = co_await blocked;
    if (!isDone)
        co_return false;
    forgetContactRequest(userId);
    m_parts.list.markBlocked(userId);
    m_parts.notify();
    co_return true;
}

void ContactActions::reset()
{
    m_requestIds.clear();
    m_acceptedBanners.clear();
}
