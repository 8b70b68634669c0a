#pragma once

#include "providers/chat/list/chat_table.h"

#include <QCoroTask>

struct ChatParts;

// What a chat's own screens do with the other person as a contact. The service comes first: what it refuses changes
// nothing here.
class ContactActions
{
public:
    explicit ContactActions(ChatParts &parts) : m_parts(parts) {}

    QCoro::Task<std::optional<qint64>> fetchContactRequestId(qint64 userId);
    QCoro::Task<bool> acceptContactFromChat(qint64 userId);
    QCoro::Task<bool> rejectContactFromChat(qint64 userId);
    QCoro::Task<bool> blockUserFromChat(qint64 userId);
    void noteContactRequest(qint64 userId, qint64 requestId) { m_requestIds.insert(userId, requestId); }
    void forgetContactRequest(qint64 userId) { m_requestIds.remove(userId); }
    void noteBreak() { m_requestIds.clear(); }              // who took a request back meanwhile may have asked anew
    void markContactAccepted(qint64 userId);                // in the first personal chat, which then shows the banner
    bool hasAcceptedBanner(qint64 chatId) const { return m_acceptedBanners.contains(chatId); }
    void showAcceptedBanner(qint64 chatId) { m_acceptedBanners.insert(chatId); }
    void clearAcceptedBanner(qint64 chatId) { m_acceptedBanners.remove(chatId); }

    void reset();

private:
    void setContactStatus(const ChatPtr &chat, const QString &status);

    ChatParts &m_parts;
    QHash<qint64, qint64> m_requestIds;                     // by the user who asks
    QSet<qint64> m_acceptedBanners;
};
