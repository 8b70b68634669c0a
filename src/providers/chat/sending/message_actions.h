#pragma once

#include "providers/chat/messages/message_store.h"
#include "utils/timer.h"

#include <QPointer>

// What is done with messages that exist: retry, edit, delete, forward; and the pass after every reconnection.
class MessageActions
{
public:
    explicit MessageActions(ChatParts &parts) : m_parts(parts) {}

    QCoro::Task<> retryMessage(qint64 chatId, qint64 messageId);
    QCoro::Task<bool> editMessage(qint64 chatId, qint64 messageId, QString text, std::optional<QJsonArray> customEmoji);
    QCoro::Task<bool> deleteMessage(qint64 chatId, qint64 messageId, bool forAll);
    // For what the owner has put off: runs when the account is left, while it can still be done.
    void beforeLeaving(QObject *owner, std::function<void()> action);
    void leave();
    QCoro::Task<> forwardMessages(QList<qint64> messageIds, QList<qint64> chatIds);    // throws
    // True when the service said that the user may not write in this group: that is taken care of then.
    bool handleRemovedFromGroupError(qint64 chatId, std::exception_ptr error);
    void onConfirmed(qint64 tempId, qint64 realId);                 // a temporary message has got its real id
    // What the service has taken, as it holds it: an edit that says the same isn't made once more.
    void onTaken(qint64 tempId, const QString &text, const std::optional<QJsonObject> &meta);
    void onRefused(const Message &temp);                            // the next attempt sends it as it was corrected since
    void withdrawAll(qint64 chatId, MessageList unsent);            // the chat was cleared before they were sent
    QCoro::Task<> recallUnsentChanges();                            // what an earlier run left to be done
    QCoro::Task<> loadUnsent();

    void onConnectionRestored();
    QCoro::Task<> coldStartResumeSends();

    void reset();

private:
    struct Edit
    {
        qint64 chatId;
        QString text;
        std::optional<QJsonArray> customEmoji;
        QDateTime madeAt;
    };

    static Edit editOf(qint64 chatId, const QJsonObject &kept);
    QCoro::Task<bool> make(qint64 messageId, Edit edit);

    QCoro::Task<bool> retryThroughOutbox(qint64 chatId, qint64 messageId, QString opId);
    QCoro::Task<> retryTextMessage(qint64 chatId, qint64 messageId);

    void editUnsent(qint64 tempId, const Edit &edit);
    QCoro::Task<> makeLateEdit(qint64 tempId, qint64 realId, Edit edit);
    void tellAnswers(qint64 tempId, qint64 realId);
    static MessageStore::Update withEdit(const Edit &edit, std::optional<QDateTime> editedAt);
    void showEdit(qint64 messageId, const Edit &edit, std::optional<QDateTime> editedAt);
    void change(qint64 chatId, qint64 messageId, const MessageStore::Update &update);
    QCoro::Task<bool> queueEdit(qint64 messageId, Edit edit);
    void noteUntold(qint64 messageId, const Edit &edit);
    QCoro::Task<> recallQueuedChanges();

    QCoro::Task<bool> isGoneThere(qint64 chatId, qint64 messageId);     // at the service; false when nobody knows
    void removeLocally(qint64 chatId, qint64 messageId);
    void restoreDeleted(qint64 chatId, qint64 messageId, const MessagePtr &previous);
    QCoro::Task<bool> withdrawUnsent(qint64 chatId, qint64 tempId);
    QCoro::Task<bool> queueDeletion(qint64 chatId, qint64 messageId, bool forAll);
    void leaveGroupList(qint64 chatId);

    void resumeEverything();
    QCoro::Task<MessageList> textsTooOld();
    QCoro::Task<> retryFailedMessages();
    QCoro::Task<> kickOutboxNow();
    QCoro::Task<> sendQueuedNow(bool withFailed);
    QCoro::Task<> refreshOpenChat();

    ChatParts &m_parts;
    QHash<qint64, Edit> m_lateEdits;                                // by temporary id: made before the message was sent
    std::optional<milliseconds> m_lastRestored;                     // on the clock's elapsed time
    Timer m_deferredPass;
    QList<std::pair<QPointer<QObject>, std::function<void()>>> m_beforeLeaving;
    bool m_isRetrying = false;
};
