#pragma once

#include <QCoroFuture>
#include <QCoroTask>
#include <QObject>
#include <QSet>
#include <QThreadPool>
#include <QtConcurrentRun>

#include <SQLiteCpp/SQLiteCpp.h>

#include <exception>
#include <variant>

// One account's SQLite file on a thread of its own. Jobs run there one at a time, in the order in which they
// were given; each is awaited on the program's thread. The file is opened, and brought up to date, by the first job.
class AccountDatabase : public QObject
{
    Q_OBJECT
public:
    explicit AccountDatabase(const QString &path, QObject *parent = nullptr);
    ~AccountDatabase() override;            // waits for the jobs that were given

    QString path() const { return m_path; }

    // Runs `job(SQLite::Database &)` outside a transaction. What it throws, the awaiting code catches.
    template<typename Job>
    auto read(Job job) -> QCoro::Task<std::invoke_result_t<Job, SQLite::Database &>>
    {
        return run<std::invoke_result_t<Job, SQLite::Database &>>(std::move(job), false);
    }

    // The same in one transaction: all of it or nothing.
    template<typename Job>
    auto write(Job job) -> QCoro::Task<std::invoke_result_t<Job, SQLite::Database &>>
    {
        return run<std::invoke_result_t<Job, SQLite::Database &>>(std::move(job), true);
    }

signals:
    // After a commit, once, on the program's thread, before the awaiting code goes on.
    void tablesChanged(const QSet<QString> &tables);

private:
    template<typename Result>
    using Outcome = std::variant<std::exception_ptr, std::conditional_t<std::is_void_v<Result>, std::monostate, Result>>;

    template<typename Result, typename Job>
    QCoro::Task<Result> run(Job job, bool isWrite)
    {
        // Exceptions cross the threads as values: QFuture would wrap them.
        auto future = QtConcurrent::run(&m_thread, [this, job = std::move(job), isWrite]() mutable {
            Outcome<Result> outcome;
            try {
                Session session(*this, isWrite);
                if constexpr (std::is_void_v<Result>) {
                    job(session.database());
                    outcome = std::monostate();
                } else {
                    outcome = job(session.database());
                }
                session.commit();
            } catch (...) {
                outcome = std::current_exception();
            }
            return outcome;
        });
        auto outcome = co_await future;
        if (const auto *error = std::get_if<std::exception_ptr>(&outcome))
            std::rethrow_exception(*error);
        if constexpr (!std::is_void_v<Result>)
            co_return std::get<1>(std::move(outcome));
    }

    // One job on the database thread.
    class Session
    {
    public:
        Session(AccountDatabase &owner, bool isWrite);
        SQLite::Database &database() { return *m_owner.m_database; }
        void commit();

    private:
        AccountDatabase &m_owner;
        std::optional<SQLite::Transaction> m_transaction;
    };

    void open();                            // on the database thread, as all below

    QString m_path;
    QThreadPool m_thread;
    std::unique_ptr<SQLite::Database> m_database;
    QSet<QString> m_changed;
};
