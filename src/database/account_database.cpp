/*
 * Runs the SQLite jobs of one account on a pool with a single thread, which also opens and closes
 * the file. A Session opens the database if needed, empties the record of changes and begins a
 * transaction for a write. While the job runs, SQLite calls note() for the rows it changes;
 * commit() hands that record on, and deliver() emits it on the application's thread before the
 * job's result is resolved. The members shared by these steps have no lock and rely on that one
 * thread.
 */
#include "account_database.h"

#include "schema.h"
#include "utils/clock.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QSemaphore>

#include <cstdio>
#include <fcntl.h>

#define SQLITE_ENABLE_PREUPDATE_HOOK
#include <sqlite3.h>

// SQLite keeps its write-ahead log and shared index beside the main file under these endings;
// exchangeWith() picks the log by its position.
static constexpr QLatin1String fileParts[] = {QLatin1String(""), QLatin1String("-wal"), QLatin1String("-shm")};
static const QString asideEnding = QStringLiteral(".unreadable-");

DatabaseError::DatabaseError(const QString &path, const SQLite::Exception &error)
    : std::runtime_error((QFileInfo(path).fileName() + QStringLiteral(": ")).toStdString() + error.what())
{
}

AccountDatabase::AccountDatabase(const QString &path, QObject *parent) : QObject(parent), m_path(path)
{
    m_thread.setParent(this);               // where others find out whether it works
    m_thread.setMaxThreadCount(1);
    // A negative timeout means that the idle thread never expires.
    m_thread.setExpiryTimeout(-1);
}

AccountDatabase::~AccountDatabase()
{
    // The jobs use `this`, and m_database would be destroyed before the pool, so they have to end
    // first.
    m_thread.waitForDone();
}

void AccountDatabase::open()
{
    QDir().mkpath(QFileInfo(m_path).absolutePath());
    // Made here, so that other users of the machine can't read the messages in it.
    QFile(m_path).open(QFile::ReadWrite | QFile::NewOnly, QFile::ReadOwner | QFile::WriteOwner);

    // Without OPEN_CREATE this needs the file made above; one that already exists is left as it
    // is, since NewOnly fails on it. NOMUTEX suits a connection used by one thread, and 5000 is
    // the wait for a lock in milliseconds.
    auto database = std::make_unique<SQLite::Database>(m_path.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_NOMUTEX, 5000);
    schema::bringUpToDate(*database);
    database->exec("PRAGMA synchronous = NORMAL; PRAGMA journal_size_limit = 8000000");
    sqlite3_preupdate_hook(
        database->getHandle(),
        [](void *self, sqlite3 *db, int operation, const char *, const char *table, sqlite3_int64, sqlite3_int64) {
            static_cast<AccountDatabase *>(self)->note(table, db, operation);
        },
        this);
    // Kept only once all of the above has worked; otherwise m_database stays null and the next
    // Session opens anew.
    m_database = std::move(database);
    m_statements = std::make_unique<StatementCache>(*m_database);
    if (const QString unreadable = std::exchange(m_setAside, {}); !unreadable.isNull())
        schema::takeUnsent(*m_database, unreadable);
}

void AccountDatabase::close()
{
    m_statements.reset();
    m_database.reset();
}

// Both threads stand still meanwhile, with their files closed.
QCoro::Task<> AccountDatabase::exchangeWith(AccountDatabase &other)
{
    struct Meeting
    {
        QSemaphore closed, over;
    };
    // Shared by both jobs, as either may end last. `other` must be a different object: on a single
    // thread the first job would wait forever for the second.
    const auto meeting = std::make_shared<Meeting>();
    other.m_thread.start([&other, meeting, writing = Writing()] {
        other.close();
        meeting->closed.release();
        meeting->over.acquire();
    });
    Deferred<> result;
    m_thread.start([this, path = other.m_path, meeting, result, owner = QPointer(this), writing = Writing()] {
        close();
        meeting->closed.acquire();
        const QString log = QString(fileParts[1]);          // what is still in it belongs to a file of this name
        const bool isWhole = !QFile::exists(m_path + log) && !QFile::exists(path + log);
        // The kernel swaps both names in one step, so neither is missing in between. A refusal is
        // logged and the task still ends.
        if (!isWhole || renameat2(AT_FDCWD, QFile::encodeName(m_path), AT_FDCWD, QFile::encodeName(path), RENAME_EXCHANGE) != 0)
            qWarning("%s can't be exchanged with %s", qUtf8Printable(m_path), qUtf8Printable(path));
        // Released after a refusal too, or the other thread would stay blocked.
        meeting->over.release();
        deliver(owner, {}, [result]() mutable { result.resolve(); });
    });
    return result.task();
}

bool AccountDatabase::setAside()
{
    try {
        // Throws again what the caller is catching, so this may be called only from within a catch
        // block, as failure() may.
        throw;
    } catch (const SQLite::Exception &error) {
        if (error.getErrorCode() != SQLITE_CORRUPT && error.getErrorCode() != SQLITE_NOTADB)
            return false;
        qWarning("%s can't be read: %s", qUtf8Printable(m_path), error.what());
    } catch (...) {
        return false;
    }
    close();
    // "a.db" becomes "a.db.unreadable-1700000000", and its log gets the same name with "-wal"
    // behind it.
    const QString name = m_path + asideEnding + QString::number(Clock::current().now().toSecsSinceEpoch());
    for (const QLatin1String part : fileParts)
        QFile::rename(m_path + part, name + part);
    // Only the main file decides: while it is still in place, a second try would meet the same
    // error.
    if (QFile::exists(m_path))
        return false;
    m_setAside = name;
    QMetaObject::invokeMethod(qApp, [owner = QPointer(this)] {
        if (owner)
            emit owner->begunAnew();
    }, Qt::QueuedConnection);
    return true;
}

void AccountDatabase::removeSetAside()
{
    m_thread.start([this, writing = Writing()] {
        QDir folder = QFileInfo(m_path).dir();
        for (const QString &name : folder.entryList({QFileInfo(m_path).fileName() + asideEnding + u'*'}, QDir::Files))
            folder.remove(name);
    });
}

void AccountDatabase::note(const char *table, sqlite3 *db, int operation)
{
    // Called for each changed row; a run of rows in one table costs a single insertion.
    if (m_lastTable != table) {
        m_lastTable = table;
        m_changes.tables.insert(QString::fromUtf8(table));
    }
    if (m_lastTable != "db_messages")
        return;
    sqlite3_value *chatId = nullptr;
    // An insert has no old row and a delete no new one. An update that moves a message from chat 5
    // to chat 7 notes both.
    if (operation != SQLITE_INSERT && sqlite3_preupdate_old(db, schema::chatOfMessage, &chatId) == SQLITE_OK)
        m_changes.chatIds.insert(sqlite3_value_int64(chatId));
    if (operation != SQLITE_DELETE && sqlite3_preupdate_new(db, schema::chatOfMessage, &chatId) == SQLITE_OK)
        m_changes.chatIds.insert(sqlite3_value_int64(chatId));
}

std::exception_ptr AccountDatabase::failure()
{
    static const QSet<int> storageErrors{SQLITE_FULL, SQLITE_IOERR, SQLITE_READONLY, SQLITE_CANTOPEN};
    try {
        throw;
    } catch (const SQLite::Exception &error) {
        if (storageErrors.contains(error.getErrorCode())) {
            QMetaObject::invokeMethod(qApp, [owner = QPointer(this)] {
                if (owner)
                    emit owner->storageFailed();
            }, Qt::QueuedConnection);
        }
        return std::make_exception_ptr(DatabaseError(m_path, error));
    } catch (...) {
        return std::current_exception();
    }
}

void AccountDatabase::deliver(QPointer<AccountDatabase> owner, Changes changes, std::function<void()> finish)
{
    QMetaObject::invokeMethod(qApp, [owner, changes, finish] {
        if (!owner)
            return;                             // whoever waited is gone too: all of them build on the database
        if (!changes.tables.isEmpty())
            emit owner->tablesChanged(changes.tables);
        // Asked again, because a slot of tablesChanged may have deleted the owner.
        if (owner && !changes.chatIds.isEmpty())
            emit owner->messagesChanged(changes.chatIds);
        finish();
    }, Qt::QueuedConnection);
}

AccountDatabase::Session::Session(AccountDatabase &owner, bool isWrite) : m_owner(owner)
{
    if (!owner.m_database)
        owner.open();
    // Emptied after open(), so that rows taken over there don't count as this job's. The last
    // table goes too, or note() would skip a job's first table when it equals the previous job's
    // last.
    owner.m_changes = {};
    owner.m_lastTable.clear();
    if (isWrite)
        m_transaction.emplace(*owner.m_database, SQLite::TransactionBehavior::IMMEDIATE);
}

AccountDatabase::Changes AccountDatabase::Session::commit()
{
    // Where a job throws before this, the transaction's destructor rolls it back and the next
    // Session drops the changes.
    if (m_transaction)
        m_transaction->commit();
    return std::exchange(m_owner.m_changes, {});
}
