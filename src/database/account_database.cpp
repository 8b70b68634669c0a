#include "account_database.h"

#include "schema.h"

#include <QDir>
#include <QFileInfo>

#include <sqlite3.h>

AccountDatabase::AccountDatabase(const QString &path, QObject *parent) : QObject(parent), m_path(path)
{
    m_thread.setMaxThreadCount(1);
    m_thread.setExpiryTimeout(-1);
}

AccountDatabase::~AccountDatabase()
{
    m_thread.waitForDone();
}

void AccountDatabase::open()
{
    QDir().mkpath(QFileInfo(m_path).absolutePath());
    auto database = std::make_unique<SQLite::Database>(m_path.toStdString(),
                                                       SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, 5000);
    database->exec("PRAGMA journal_mode = WAL");
    database->exec("PRAGMA synchronous = NORMAL");
    schema::bringUpToDate(*database);
    sqlite3_update_hook(
        database->getHandle(),
        [](void *changed, int, const char *, const char *table, sqlite3_int64) {
            static_cast<QSet<QString> *>(changed)->insert(QString::fromUtf8(table));
        },
        &m_changed);
    m_database = std::move(database);
}

AccountDatabase::Session::Session(AccountDatabase &owner, bool isWrite) : m_owner(owner)
{
    if (!owner.m_database)
        owner.open();
    owner.m_changed.clear();
    if (isWrite)
        m_transaction.emplace(*owner.m_database, SQLite::TransactionBehavior::IMMEDIATE);
}

void AccountDatabase::Session::commit()
{
    if (m_transaction)
        m_transaction->commit();
    if (m_owner.m_changed.isEmpty())
        return;
    // Queued before the result of the job, and therefore delivered before it.
    QMetaObject::invokeMethod(&m_owner, [owner = &m_owner, tables = m_owner.m_changed] {
        emit owner->tablesChanged(tables);
    }, Qt::QueuedConnection);
}
