#pragma once

#include "pending.h"
#include "statement_cache.h"
#include "utils/deferred.h"
#include "utils/writing.h"

#include <QObject>
#include <QPointer>
#include <QSet>
#include <QThreadPool>

#include <functional>

// What the database could not do, with the name of its file.
class DatabaseError : public std::runtime_error
{
public:
    DatabaseError(const QString &path, const SQLite::Exception &error);
};

// One account's SQLite file on a thread of its own. Jobs run there one at a time, in the order in which they
// were given; each is awaited on the program's thread. The file is opened, and brought up to date, by the first job.
// One that can't be read is set aside under another name, and the job is done in a new one.
class AccountDatabase : public QObject
{
    Q_OBJECT
public:
    explicit AccountDatabase(const QString &path, QObject *parent = nullptr);
    ~AccountDatabase() override;            // waits for the jobs that were given

    QString path() const { return m_path; }

    // Runs `job(SQLite::Database &)` outside a transaction. What it throws, the awaiting code catches; a failure of
    // SQLite arrives as a DatabaseError.
    template<typename Job>
    auto read(Job job) -> PendingOf<Job, std::invoke_result_t<Job, SQLite::Database &>>
    {
        return run(std::move(job), false);
    }

    // The same in one transaction: all of it or nothing.
    template<typename Job>
    auto write(Job job) -> PendingOf<Job, std::invoke_result_t<Job, SQLite::Database &>>
    {
        return run(std::move(job), true);
    }

    void removeSetAside();                  // the files that couldn't be read
    // From now on each has what the other had, unless that can't be done.
    QCoro::Task<> exchangeWith(AccountDatabase &other);

signals:
    void begunAnew();                       // what is stored is lost, but for what was unsent
    void storageFailed();                   // the disk is full, say: a job was in vain
    // After a commit, once, on the program's thread, before the awaiting code goes on.
    void tablesChanged(const QSet<QString> &tables);
    // With it, when messages changed: the chats they belong to.
    void messagesChanged(const QSet<qint64> &chatIds);

private:
    struct Changes
    {
        QSet<QString> tables;
        QSet<qint64> chatIds;               // of the messages among them
    };

    template<typename Job, typename Result = std::invoke_result_t<Job, SQLite::Database &>>
    QCoro::Task<Result> run(Job job, bool isWrite)
    {
        Deferred<Result> result;
        const QPointer<AccountDatabase> owner(this);
        m_thread.start([this, owner, job = std::move(job), result, isWrite, writing = Writing()]() mutable {
            std::function<void()> finish;
            Changes changes;
            for (bool isSecond = false; !finish; isSecond = true) {
                try {
                    Session session(*this, isWrite);
                    std::function<void()> done;
                    if constexpr (std::is_void_v<Result>) {
                        job(session.database());
                        done = [result]() mutable { result.resolve(); };
                    } else {
                        auto value = std::make_shared<Result>(job(session.database()));
                        done = [result, value]() mutable { result.resolve(std::move(*value)); };
                    }
                    changes = session.commit();
                    finish = done;
                } catch (...) {
                    if (isSecond || !setAside())
                        finish = [result, error = failure()]() mutable { result.fail(error); };
                }
            }
            deliver(owner, std::move(changes), std::move(finish));
        });
        return result.task();
    }

    // One job on the database thread.
    class Session
    {
    public:
        Session(AccountDatabase &owner, bool isWrite);
        SQLite::Database &database() { return *m_owner.m_database; }
        Changes commit();

    private:
        AccountDatabase &m_owner;
        std::optional<SQLite::Transaction> m_transaction;
    };

    void open();                            // on the database thread, as all below
    void close();                           // until the next job
    void note(const char *table, sqlite3 *db, int operation);
    std::exception_ptr failure();           // what is being caught
    bool setAside();                        // if that says that the file can't be read
    // Hands the end of a job to the program's thread; the owner may be gone by then.
    static void deliver(QPointer<AccountDatabase> owner, Changes changes, std::function<void()> finish);

    QString m_path;
    QThreadPool m_thread;
    std::unique_ptr<SQLite::Database> m_database;
    std::unique_ptr<StatementCache> m_statements;
    QString m_setAside;                     // the file whose unsent messages are still to be taken over
    Changes m_changes;
    QByteArray m_lastTable;
};
