#pragma once

#include "database/account_database.h"
#include "models/message.h"

class MessageStream;

// The stored messages of one account: as windows that follow every change, as pages, and as search results. A chat's
// window is how many of its newest messages its streams show.
class MessagesRepository : public QObject
{
    Q_OBJECT
public:
    static constexpr int windowStep = 500;
    static constexpr int pageSize = 40;

    explicit MessagesRepository(AccountDatabase &database) : m_database(database) {}
    ~MessagesRepository() override { disposeAll(); }

    // The first list follows within moments; connect at once.
    std::unique_ptr<MessageStream> watchByChat(qint64 chatId, int firstPage = 0);
    int windowSizeFor(qint64 chatId) const { return m_windows.value(chatId, windowStep); }
    void expandWindow(qint64 chatId);
    void resetWindow(qint64 chatId);
    // Widens the window until it holds the message; false when the chat has no such message stored.
    QCoro::Task<bool> ensureMessageInWindow(qint64 chatId, qint64 messageId);
    void disposeAll();                      // ends every stream

    QCoro::Task<bool> hasMessage(qint64 chatId, qint64 messageId);
    QCoro::Task<int> countByChat(qint64 chatId);
    QCoro::Task<std::optional<qint64>> oldestId(qint64 chatId);        // of those that the service knows
    QCoro::Task<std::optional<qint64>> idOf(QString clientOpId);       // below 0 until the service has given it one
    QCoro::Task<QList<Message>> unsent();               // those shown as "sending", of all chats

    // Pages, oldest message first
    QCoro::Task<std::optional<QList<Message>>> loadAround(qint64 chatId, qint64 messageId);    // none when not stored
    QCoro::Task<QList<Message>> loadOlderThan(qint64 chatId, Message message);
    QCoro::Task<QList<Message>> loadNewerThan(qint64 chatId, Message message);

    // Texts that contain the query, in whatever letter case
    QCoro::Task<QList<qint64>> searchIds(qint64 chatId, QString query);                        // highest id first
    QCoro::Task<QList<Message>> searchAll(QSet<qint64> excludedChatIds, QString query);        // newest first
    QCoro::Task<QList<Message>> messagesWithAttachmentType(qint64 chatId, QStringList types);  // newest first

signals:
    void windowChanged(qint64 chatId);
    void disposed();

private:
    void setWindow(qint64 chatId, int size);

    AccountDatabase &m_database;
    QHash<qint64, int> m_windows;
};
