#pragma once

#include "message_edit.h"
#include "providers/chat/chat_ends.h"

#include <QPointer>

// What is done with messages that exist: retry, edit, delete, forward.
class MessageActions
{
public:
    explicit MessageActions(ChatParts &parts) : m_parts(parts) {}

    QCoro::Task<> retryMessage(qint64 chatId, qint64 messageId);
    QCoro::Task<bool> editMessage(qint64 chatId, qint64 messageId, QString text, std::optional<QJsonArray> customEmoji);
    QCoro::Task<bool> makeEdit(qint64 messageId, MessageEdit edit); // of a message that the service has
    void showEdit(qint64 messageId, const MessageEdit &edit, std::optional<QDateTime> editedAt);
    QCoro::Task<bool> deleteMessage(qint64 chatId, qint64 messageId, bool forAll);
    // For what the owner has put off: runs when the account is left, while it can still be done.
    void beforeLeaving(QObject *owner, std::function<void()> action);
    void leave();
    QCoro::Task<> forwardMessages(QList<qint64> messageIds, QList<qint64> chatIds);    // throws
    // True when the service said that the user may not write in this group: that is taken care of then. Who isn't in it
    // any more leaves it in the given way.
    bool handleRemovedFromGroupError(qint64 chatId, std::exception_ptr error, ChatEnds::End end);
    QCoro::Task<> recallChanges();                                  // what an earlier run left to be done

private:
    QCoro::Task<bool> retryThroughOutbox(qint64 chatId, qint64 messageId, QString opId);
    QCoro::Task<> retryTextMessage(qint64 chatId, qint64 messageId);

    void change(qint64 chatId, qint64 messageId, const MessageStore::Update &update);
    QCoro::Task<bool> queueEdit(qint64 messageId, MessageEdit edit);
    void noteUntold(qint64 messageId, const MessageEdit &edit);
    QCoro::Task<> recallQueuedChanges();

    QCoro::Task<bool> isGoneThere(qint64 chatId, qint64 messageId);     // at the service; false when nobody knows
    void removeLocally(qint64 chatId, qint64 messageId);
    void restoreDeleted(qint64 chatId, qint64 messageId, const MessagePtr &previous);
    QCoro::Task<bool> withdrawUnsent(qint64 chatId, qint64 tempId);
    QCoro::Task<bool> queueDeletion(qint64 chatId, qint64 messageId, bool forAll);

    ChatParts &m_parts;
    QList<std::pair<QPointer<QObject>, std::function<void()>>> m_beforeLeaving;
};
