/*
 * Keeps one AccountDatabase for each file name and turns calls for stored data into jobs for the
 * active one. The jobs hold copies of their arguments, since they run later on another thread. A
 * failure in the calls for messages, chats and transcripts is logged and ends in an empty value,
 * while the upload queues, clearAll() and setOwner() let it reach the caller. Switching accounts
 * and wiping both go through beginEpoch() first, which moves the epoch and tells the listeners.
 * init() has to come before the rest: until then database() throws and the others do nothing.
 */
#include "database_service.h"

#include "repositories/chat_messages.h"
#include "repositories/chat_rows.h"
#include "repositories/message_rows.h"
#include "repositories/message_swaps.h"
#include "schema.h"
#include "sql_query.h"
#include "utils/clock.h"
#include "utils/debug_log_service.h"

#include <QDebug>
#include <QDir>

DatabaseService::DatabaseService(const QString &folder) : m_folder(folder) {}

void DatabaseService::init(const AccountScope &scope)
{
    if (!isReady())
        m_active = &open(scope);
}

AccountDatabase &DatabaseService::open(const AccountScope &scope)
{
    // A new name gets an empty pointer here, filled below. The disk isn't touched yet: the file is
    // opened by the first job.
    auto &database = m_open[scope.dbFileName()];
    if (!database) {
        database = std::make_unique<AccountDatabase>(QDir(m_folder).filePath(scope.dbFileName()));
        // Signals come through from every file opened here, also from a slot that fetchUnsent()
        // only looks into.
        connect(database.get(), &AccountDatabase::begunAnew, this, &DatabaseService::begunAnew);
        connect(database.get(), &AccountDatabase::storageFailed, this, &DatabaseService::storageFailed);
    }
    return *database;
}

AccountDatabase &DatabaseService::database()
{
    if (!isReady())
        throw std::logic_error("DatabaseService.database accessed before init() — "
                               "call await DatabaseService.instance.init() first");
    return *m_active;
}

void DatabaseService::activate(const AccountScope &scope)
{
    if (!isReady())
        return;
    AccountDatabase &next = open(scope);
    // The same file again is no switch: the epoch stays and no listener is called.
    if (&next == m_active)
        return;
    // Comes before the change of m_active, so a write that a listener starts still goes to the
    // account being left.
    beginEpoch();
    m_active = &next;
}

void DatabaseService::addBeforeClearListener(const void *owner, std::function<void()> listener)
{
    const auto isOwners = [owner](const Listener &known) { return known.owner == owner; };
    if (std::none_of(m_listeners.cbegin(), m_listeners.cend(), isOwners))
        m_listeners.append({owner, std::move(listener)});
}

void DatabaseService::removeBeforeClearListener(const void *owner)
{
    m_listeners.removeIf([owner](const Listener &known) { return known.owner == owner; });
}

void DatabaseService::beginEpoch()
{
    m_epoch.next();
    const QList<Listener> listeners = m_listeners;      // a listener may add or remove some
    for (const Listener &listener : listeners) {
        // Caught one by one, so that a listener that throws neither keeps the others from being
        // called nor stops the switch or the wipe.
        try {
            listener.call();
        } catch (const std::exception &error) {
            DebugLogService::error("DB before-clear listener threw: " + QString::fromUtf8(error.what()));
        }
    }
}

QCoro::Task<> DatabaseService::clearAll(bool butUnsent)
{
    if (!isReady())
        co_return;
    beginEpoch();
    AccountDatabase &database = *m_active;
    // Writes that the listeners have just started are ahead of this one in the queue, so the wipe
    // covers them too. The three steps are queued without waiting in between, so no other call
    // gets between them.
    auto wiped = database.write([butUnsent](SQLite::Database &db) { schema::clear(db, butUnsent); });
    // Gives the disk space back. Where that fails, the space is used again later.
    database.read([](SQLite::Database &db) { db.tryExec("VACUUM; PRAGMA wal_checkpoint(TRUNCATE)"); });
    database.removeSetAside();
    // Only the wipe is waited for, and its failure reaches the caller.
    co_await wiped;
}

// Before init() and after a caught error the answer is Result(): an empty list, or no message from
// findMessage(). `operation` is kept as a bare pointer while the job runs, so it has to be a
// string literal or live as long.
template<typename Job>
auto DatabaseService::quietly(const char *operation, bool isWrite, Job job)
    -> QCoro::Task<std::invoke_result_t<Job, SQLite::Database &>>
{
    using Result = std::invoke_result_t<Job, SQLite::Database &>;
    try {
        if (isReady()) {
            // The job is queued before the first wait. It therefore goes to the account that is
            // active at the call, even if activate() follows at once, and keeps its place among
            // the writes when nobody awaits the task.
            auto done = isWrite ? m_active->write(std::move(job)) : m_active->read(std::move(job));
            co_return co_await done;
        }
    } catch (const std::exception &error) {
        qWarning().noquote().nospace() << "[DB] " << operation << " error: " << error.what();
    }
    if constexpr (!std::is_void_v<Result>)
        co_return Result();
}

QCoro::Task<> DatabaseService::fetchUnsent(qint64 userId, QList<AccountScope> freeSlots)
{
    if (!isReady())
        co_return;
    // Held across the waits, so that a switch of accounts meanwhile doesn't turn the later steps
    // to another file.
    AccountDatabase &active = *m_active;
    // This read stands outside the try block: if the active file fails, the caller hears of it,
    // whereas trouble with a slot only moves the search on to the next.
    const auto here = co_await active.read(&schema::owner);
    if (here == userId)
        co_return;
    for (const AccountScope &slot : std::as_const(freeSlots)) {
        // Asked first, because the first job on an AccountDatabase would create the missing file.
        if (!QFile::exists(QDir(m_folder).filePath(slot.dbFileName())))
            continue;
        AccountDatabase &other = open(slot);
        try {
            const auto owner = co_await other.read(&schema::owner);
            if (owner != userId)
                continue;
            // Afterwards the user's file lies under the active name and the former active one in
            // the free slot. The wipe below then runs on the user's own file and spares what is
            // unsent.
            co_await active.exchangeWith(other);
            auto cleared = active.write([](SQLite::Database &db) { schema::clear(db, true); });
            co_await cleared;
            co_return;
        } catch (const DatabaseError &error) {              // that slot's trouble is nobody's here
            qWarning().noquote() << "[DB] fetchUnsent error:" << error.what();
        }
    }
}

QCoro::Task<> DatabaseService::setOwner(qint64 userId)
{
    if (!isReady())
        co_return;
    // One transaction, so the owner's row and the data change together or not at all. If 7 was the
    // owner and 9 signs in, everything is cleared and 9 is noted; with no owner before, the stored
    // data stays and 9 is added; if it was 9 already, nothing happens.
    auto claimed = m_active->write([userId](SQLite::Database &db) {
        const auto before = schema::owner(db);
        if (before == userId)
            return;
        if (before)
            schema::clear(db);
        SqlQuery(db, "INSERT INTO db_owner (user_id) VALUES (?)", userId).run();
    });
    co_await claimed;
}

QCoro::Task<> DatabaseService::upsertMessage(Message message)
{
    auto writing = quietly("upsertMessage", true, [message](SQLite::Database &db) {
        // The check and the store share one job, so no other job can confirm the message between
        // them.
        const auto copy = message_swaps::confirmedCopyOf(db, message);
        if (!copy)
            message_swaps::store(db, message);
        return copy;
    });
    // A value here means that nothing was stored, because the confirmed message is already there
    // and the temporary one came late. After a failure quietly() answers with no value, so this
    // line isn't logged then.
    if (const auto confirmed = co_await writing) {
        qInfo().noquote() << "[DB] upsertMessage: skip resurrecting temp" << message.id << "op" << message.clientOpId()
                          << "real" << *confirmed;
    }
}

QCoro::Task<> DatabaseService::updateMessage(Message message)
{
    return quietly("updateMessage", true, [message](SQLite::Database &db) { message_swaps::update(db, message); });
}

QCoro::Task<> DatabaseService::changeMessage(qint64 messageId, std::function<Message(const Message &)> change)
{
    return quietly("changeMessage", true, [=](SQLite::Database &db) {
        // Reads and writes in one job, so `change` gets what is stored at that moment and not what
        // the caller last saw. If the message is gone, `change` isn't called.
        if (const auto stored = message_rows::find(db, messageId))
            message_swaps::store(db, change(*stored));
    });
}

QCoro::Task<> DatabaseService::upsertMessages(QList<Message> messages)
{
    return quietly("upsertMessages", true, [messages](SQLite::Database &db) {
        // Temporary messages go straight to their rows, the others through message_swaps. An error
        // in one of them undoes the whole list.
        for (const Message &message : messages) {
            if (message.isTemporary())
                message_rows::upsert(db, message);
            else
                message_swaps::store(db, message);
        }
    });
}

QCoro::Task<> DatabaseService::updateMessageStatus(qint64 messageId, MessageStatus status)
{
    return quietly("updateMessageStatus", true, [=](SQLite::Database &db) {
        message_swaps::setStatus(db, messageId, status);
    });
}

QCoro::Task<> DatabaseService::deleteMessage(qint64 messageId)
{
    return quietly("deleteMessage", true, [=](SQLite::Database &db) { message_rows::remove(db, messageId); });
}

QCoro::Task<> DatabaseService::deleteMessages(QList<qint64> messageIds)
{
    // One job for the whole list, so those who listen get one signal with all the chats and not
    // one for each message.
    return quietly("deleteMessages", true, [=](SQLite::Database &db) {
        for (const qint64 id : messageIds)
            message_rows::remove(db, id);
    });
}

QCoro::Task<> DatabaseService::deleteQuotes(qint64 messageId)
{
    return quietly("deleteQuotes", true, [=](SQLite::Database &db) { message_rows::removeQuotes(db, messageId); });
}

QCoro::Task<std::optional<Message>> DatabaseService::findMessage(qint64 messageId)
{
    return quietly("findMessage", false, [=](SQLite::Database &db) { return message_rows::find(db, messageId); });
}

QCoro::Task<> DatabaseService::deleteOlderMessages(qint64 chatId, qint64 messageId, QDateTime before)
{
    return quietly("deleteOlderMessages", true, [=](SQLite::Database &db) {
        // Both limits must hold. With messageId 100, message 99 goes if it is older than `before`
        // and stays if it isn't; 100 itself stays, and so does anything with an id of 0 or less,
        // whatever its date.
        SqlQuery(db, "DELETE FROM db_messages WHERE chat_id = ? AND created_at < ? AND id > 0 AND id < ?", chatId, before,
                 messageId).run();
    });
}

QCoro::Task<QList<Message>> DatabaseService::getMessages(qint64 chatId, int limit)
{
    return quietly("getMessages", false, [=](SQLite::Database &db) { return message_rows::newest(db, chatId, limit); });
}

QCoro::Task<> DatabaseService::replaceTempMessage(qint64 tempId, Message message)
{
    return quietly("replaceTempMessage", true, [=](SQLite::Database &db) { message_swaps::replace(db, tempId, message); });
}

QCoro::Task<> DatabaseService::ensureTempSwapped(qint64 tempId, Message message, qint64 chatId)
{
    if (!isReady())
        co_return;
    try {
        // Does without quietly(), so that both a repair and an error get into the debug log. When
        // heal() finds nothing to do, nothing is written there.
        auto healing = m_active->write([=](SQLite::Database &db) { return message_swaps::heal(db, tempId, message); });
        if (co_await healing) {
            DebugLogService::error(QStringLiteral("swap-heal: temp %1 пережил свап → %2 (chat=%3), чиню")
                                       .arg(tempId).arg(message.id).arg(chatId));
        }
    } catch (const std::exception &error) {
        DebugLogService::error(QStringLiteral("swap-heal error temp=%1: %2").arg(tempId).arg(QString::fromUtf8(error.what())));
    }
}

QCoro::Task<> DatabaseService::patchMessageAuthor(qint64 userId, std::function<User(const User &)> apply)
{
    return quietly("patchMessageAuthor", true, [=](SQLite::Database &db) { chat_messages::patchAuthor(db, userId, apply); });
}

QCoro::Task<> DatabaseService::emptyChat(const char *operation, qint64 chatId, bool withChat)
{
    // The service may be destroyed during the wait, and the signal needs it alive.
    const QPointer<DatabaseService> service(this);
    auto removing = quietly(operation, true, [=](SQLite::Database &db) {
        // In the same transaction as the messages, so a chat can't vanish while its messages
        // remain.
        if (withChat)
            chat_rows::remove(db, chatId);
        return chat_messages::removeAll(db, chatId);
    });
    const QStringList keys = co_await removing;
    // The signal comes only after the commit. If the job fails, the list is empty and no media is
    // reported, which is right because the messages are still stored.
    if (service && !keys.isEmpty())
        emit mediaOrphaned(keys);
}

QCoro::Task<> DatabaseService::deleteMessagesForChat(qint64 chatId)
{
    return emptyChat("deleteMessagesForChat", chatId, false);
}

QCoro::Task<> DatabaseService::deleteChat(qint64 chatId)
{
    return emptyChat("deleteChat", chatId, true);
}

QCoro::Task<> DatabaseService::upsertChat(Chat chat)
{
    // The time is taken at the call, not when the job gets its turn behind others.
    return quietly("upsertChat", true, [=, now = Clock::current().now()](SQLite::Database &db) {
        chat_rows::upsert(db, chat, now);
    });
}

QCoro::Task<> DatabaseService::upsertChats(QList<Chat> chats)
{
    // All chats of the list get the same time.
    return quietly("upsertChats", true, [=, now = Clock::current().now()](SQLite::Database &db) {
        for (const Chat &chat : chats)
            chat_rows::upsert(db, chat, now);
    });
}

QCoro::Task<QList<Chat>> DatabaseService::getAllChats()
{
    return quietly("getAllChats", false, &chat_rows::lastWrittenFirst);
}

QCoro::Task<> DatabaseService::upsertTranscript(DbTranscript transcript)
{
    // Replaces whatever time the caller had put in.
    transcript.updatedAt = Clock::current().now();
    return quietly("upsertTranscript", true, [=](SQLite::Database &db) { transcript_rows::upsert(db, transcript); });
}

QCoro::Task<QList<DbTranscript>> DatabaseService::getTranscripts()
{
    return quietly("getTranscripts", false, &transcript_rows::all);
}

QCoro::Task<> DatabaseService::upsertMediaUpload(DbMediaUpload upload)
{
    // Inside a coroutine the error that database() throws before init() is held in the task, like
    // a failed write, and comes out where the task is awaited.
    auto writing = database().write([=](SQLite::Database &db) { upload_rows::upsert(db, upload); });
    co_await writing;
}

QCoro::Task<> DatabaseService::deleteMediaUpload(qint64 tempMessageId)
{
    co_await database().write([=](SQLite::Database &db) { upload_rows::remove(db, tempMessageId); });
}

QCoro::Task<QList<DbMediaUpload>> DatabaseService::getMediaUploads()
{
    co_return co_await database().read(&upload_rows::mediaUploads);
}

QCoro::Task<> DatabaseService::replaceStoryUploads(QList<DbStoryUpload> uploads)
{
    // In one transaction: if the new list can't be stored, the old one stays whole.
    auto writing = database().write([=](SQLite::Database &db) { upload_rows::replaceStories(db, uploads); });
    co_await writing;
}

QCoro::Task<QStringList> DatabaseService::getStoryUploadJsons()
{
    co_return co_await database().read(&upload_rows::storyJsons);
}
