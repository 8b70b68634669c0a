#pragma once

#include "message_edit.h"
#include "repositories/unsent_changes_repository.h"

struct ChatParts;

// What was done to a message before the service had confirmed it: an edit, or its withdrawal. An edit follows as soon as
// there is a message to edit. When a withdrawn one turns out to have got through all the same, in this run or a later one,
// its copy at the service is deleted too.
class UnsentChanges
{
public:
    explicit UnsentChanges(ChatParts &parts) : m_parts(parts) {}

    void edit(qint64 tempId, const MessageEdit &edit);
    void withdraw(qint64 chatId, qint64 tempId, const QString &clientOpId);
    void withdrawAll(qint64 chatId, const MessageList &unsent);     // the chat was cleared or deleted before they were sent
    void sendAfterAll(qint64 tempId);                               // it couldn't be withdrawn
    QCoro::Task<> recall();                                         // what an earlier run left to be done

    // For whoever brings a new message of the service: true = it was withdrawn, don't show or store it.
    bool takeBack(qint64 chatId, qint64 messageId, const QString &clientOpId);
    bool takeBack(const Message &confirmed) { return takeBack(confirmed.chatId, confirmed.id, confirmed.clientOpId()); }
    bool takeBackTemp(qint64 chatId, qint64 messageId, qint64 tempId);

    void onConfirmed(qint64 tempId, qint64 realId);                 // a temporary message has got its real id
    // What the service has taken, as it holds it: an edit that says the same isn't made once more.
    void onTaken(qint64 tempId, const QString &text, const std::optional<QJsonObject> &meta);
    void onRefused(const Message &temp);                            // the next attempt sends it as it was corrected since

    void reset() { m_changes.clear(); }

private:
    struct Change
    {
        qint64 tempId;
        QString clientOpId;
        std::optional<MessageEdit> edit;                            // absent: the message was withdrawn
        bool isTakenBack = false;
    };
    Change *find(qint64 tempId);
    const MessageEdit *editOf(qint64 tempId);
    void put(const Change &change);                                 // in place of an earlier one of the same message
    void remove(qint64 tempId);
    bool takeBack(Change &change, qint64 chatId, qint64 messageId);
    QCoro::Task<> deleteCopy(qint64 chatId, qint64 messageId, qint64 tempId);
    QCoro::Task<> makeLateEdit(qint64 tempId, qint64 realId, MessageEdit edit);

    // For the next run. A failure is logged: this run knows it anyway.
    QCoro::Task<> keep(UnsentChange change);
    QCoro::Task<> forget(qint64 tempId);

    ChatParts &m_parts;
    QList<Change> m_changes;
};
