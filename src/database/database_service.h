#pragma once

#include "account_database.h"
#include "models/account_scope.h"
#include "models/chat.h"
#include "repositories/transcript_rows.h"
#include "repositories/upload_rows.h"
#include "utils/turns.h"

#include <QStringList>

#include <functional>

// The stored data of the account that is signed in: one file for each account slot, of which one is active. Writes
// reach the file in the order of the calls, whether or not they are awaited.
class DatabaseService : public QObject
{
    Q_OBJECT
public:
    explicit DatabaseService(const QString &folder);

    void init(const AccountScope &scope);           // binds the account's file; further calls do nothing
    bool isReady() const { return m_active; }
    AccountDatabase &database();                    // throws before init()
    void activate(const AccountScope &scope);       // switches to another account's file

    // Moves on with every switch of accounts and every wipe: work that waits asks it before it uses its result.
    Turn epoch() const { return m_epoch.current(); }
    // Called right after the epoch has moved, within activate() and clearAll(), in the order in which they were
    // added. An owner has one listener; a second one is ignored.
    void addBeforeClearListener(const void *owner, std::function<void()> listener);
    void removeBeforeClearListener(const void *owner);

    // Forgets everything about the account except the device's own row, which starts again from no event. What its owner
    // has yet to send can wait here for them.
    QCoro::Task<> clearAll(bool butUnsent = false);
    // What this user has yet to send may lie in another slot, where nobody is signed in: then it changes places with what
    // lies in the active one.
    QCoro::Task<> fetchUnsent(qint64 userId, QList<AccountScope> freeSlots);
    // Somebody is signed in there. What is read from now on holds nothing of anybody else's, unless it throws.
    QCoro::Task<> setOwner(qint64 userId);

    // Messages and chats. Before init(), and when the database fails, these change nothing and answer an empty list.
    QCoro::Task<> upsertMessage(Message message);
    QCoro::Task<> upsertMessages(QList<Message> messages);
    QCoro::Task<> updateMessage(Message message);                               // nothing when it was deleted
    // `change` runs on the database thread.
    QCoro::Task<> changeMessage(qint64 messageId, std::function<Message(const Message &)> change);
    QCoro::Task<> updateMessageStatus(qint64 messageId, MessageStatus status);  // of a confirmed one it only rises
    QCoro::Task<> deleteMessage(qint64 messageId);
    QCoro::Task<> deleteMessages(QList<qint64> messageIds);
    QCoro::Task<> deleteQuotes(qint64 messageId);                               // in the answers to it
    QCoro::Task<std::optional<Message>> findMessage(qint64 messageId);
    QCoro::Task<> deleteOlderMessages(qint64 chatId, qint64 messageId, QDateTime before);       // confirmed ones
    QCoro::Task<QList<Message>> getMessages(qint64 chatId, int limit);          // the newest, oldest first
    QCoro::Task<> replaceTempMessage(qint64 tempId, Message message);
    QCoro::Task<> ensureTempSwapped(qint64 tempId, Message message, qint64 chatId);
    // `apply` runs on the database thread.
    QCoro::Task<> patchMessageAuthor(qint64 userId, std::function<User(const User &)> apply);
    QCoro::Task<> deleteMessagesForChat(qint64 chatId);
    QCoro::Task<> upsertChat(Chat chat);
    QCoro::Task<> upsertChats(QList<Chat> chats);
    QCoro::Task<> deleteChat(qint64 chatId);                                    // with its messages
    QCoro::Task<QList<Chat>> getAllChats();                                     // last written first
    QCoro::Task<> upsertTranscript(DbTranscript transcript);                    // written as of now
    QCoro::Task<QList<DbTranscript>> getTranscripts();

    // Uploads that a restart goes on with. Failures reach the caller: an unread queue is not an empty one.
    QCoro::Task<> upsertMediaUpload(DbMediaUpload upload);
    QCoro::Task<> deleteMediaUpload(qint64 tempMessageId);
    QCoro::Task<QList<DbMediaUpload>> getMediaUploads();
    QCoro::Task<> replaceStoryUploads(QList<DbStoryUpload> uploads);
    QCoro::Task<QStringList> getStoryUploadJsons();

signals:
    void begunAnew();                               // what was stored couldn't be read and was set aside
    void storageFailed();                           // the disk is full, say: something wasn't stored
    void mediaOrphaned(const QStringList &keys);    // in the media cache: their messages were deleted

private:
    // Runs the job on the active database; prints a failure and answers the empty value.
    template<typename Job>
    auto quietly(const char *operation, bool isWrite, Job job) -> QCoro::Task<std::invoke_result_t<Job, SQLite::Database &>>;
    QCoro::Task<> emptyChat(const char *operation, qint64 chatId, bool withChat);
    AccountDatabase &open(const AccountScope &scope);
    void beginEpoch();

    struct Listener
    {
        const void *owner;
        std::function<void()> call;
    };

    QString m_folder;
    std::map<QString, std::unique_ptr<AccountDatabase>> m_open;         // by file name
    AccountDatabase *m_active = nullptr;
    Turns m_epoch;
    QList<Listener> m_listeners;
};
