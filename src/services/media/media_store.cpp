#include "media_store.h"

#include "database/sql_query.h"
#include "utils/clock.h"

#include <QCryptographicHash>
#include <QDir>

#include <sqlite3.h>

#include <filesystem>

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr int daysOfRest = 30;              // a file that nobody has used for longer goes
constexpr int mostFiles = 50'000;
constexpr int secondsBetweenSweeps = 3600;  // and between two notes that a file is in use

// Readable in a folder, and the same for the same key.
QString nameFor(const QString &key, const QString &extension)
{
    const QString name = QString::fromLatin1(QCryptographicHash::hash(key.toUtf8(), QCryptographicHash::Sha1).toHex());
    return extension.isEmpty() ? name : name + u'.' + extension;
}

bool isDamage(const SQLite::Exception &error)
{
    return error.getErrorCode() == SQLITE_CORRUPT || error.getErrorCode() == SQLITE_NOTADB;
}

// What the index could do without: on a full disk the files can still be read.
template<typename Work>
void tryTo(const char *what, Work work)
{
    try {
        work();
    } catch (const SQLite::Exception &error) {
        if (isDamage(error))
            throw;
        qWarning("the media cache can't %s: %s", what, error.what());
    }
}

} // namespace

MediaStore::MediaStore(const QString &folder) : m_folder(folder), m_indexPath(folder + ".db"_L1) {}

MediaStore::~MediaStore() = default;

void MediaStore::open()
{
    QDir().mkpath(QFileInfo(m_indexPath).path());
    auto index = std::make_unique<SQLite::Database>(m_indexPath.toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, 5000);
    index->exec("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;"
                "CREATE TABLE IF NOT EXISTS files (key TEXT PRIMARY KEY, name TEXT NOT NULL, valid_until INTEGER NOT NULL,"
                " used_at INTEGER NOT NULL) WITHOUT ROWID;"
                "CREATE INDEX IF NOT EXISTS files_by_use ON files (used_at)");
    m_index = std::move(index);
    m_statements = std::make_unique<StatementCache>(*m_index);
}

template<typename Work>
auto MediaStore::withIndex(Work work)
{
    for (bool isSecond = false;; isSecond = true) {
        try {
            if (!m_index)
                open();
            tryTo("drop old files", [this] { dropOld(); });
            return work();
        } catch (const SQLite::Exception &error) {
            if (!isDamage(error) || isSecond)
                throw;
            qWarning("the index of the media cache is damaged: %s", error.what());
            clear();
        }
    }
}

MediaStore::File MediaStore::find(const QString &key)
{
    return withIndex([&]() -> File {
        const QDateTime now = Clock::current().now();
        SqlQuery entry(*m_index, "SELECT name, valid_until, used_at FROM files WHERE key = ?", key);
        if (!entry.next())
            return {};
        const QString path = m_folder + u'/' + entry.text(0);
        if (!QFile::exists(path)) {
            SqlQuery(*m_index, "DELETE FROM files WHERE key = ?", key).run();
            return {};
        }
        const File file{path, entry.time(1)};
        if (entry.time(2).secsTo(now) > secondsBetweenSweeps)
            tryTo("note a use", [&] { SqlQuery(*m_index, "UPDATE files SET used_at = ? WHERE key = ?", now, key).run(); });
        return file;
    });
}

QString MediaStore::put(const QString &key, const QString &source, const QString &extension, const QDateTime &validUntil,
                        QLatin1StringView place)
{
    return withIndex([&] {
        const QString name = place + nameFor(key, extension), path = m_folder + u'/' + name;
        store(source, path);
        SqlQuery earlier(*m_index, "SELECT name FROM files WHERE key = ? AND name <> ?", key, name);
        if (earlier.next())
            removeFile(earlier.text(0));
        SqlQuery(*m_index, "INSERT OR REPLACE INTO files (key, name, valid_until, used_at) VALUES (?, ?, ?, ?)", key, name,
                 validUntil, Clock::current().now()).run();
        return path;
    });
}

// Under another name first: who reads the old file, or looks while the new one is written, never meets half of it.
void MediaStore::store(const QString &source, const QString &path) const
{
    QDir().mkpath(QFileInfo(path).path());
    const QString part = path + ".part"_L1;
    QFile::remove(part);
    std::error_code failure;
    if (source.startsWith(QFileInfo(m_folder).path() + u'/'))
        std::filesystem::create_hard_link(source.toStdString(), part.toStdString(), failure);
    if (!QFile::exists(part) && !QFile::copy(source, part))
        throw std::runtime_error("a media file can't be stored");
    QFile::setPermissions(part, QFile::ReadOwner | QFile::WriteOwner);
    std::filesystem::rename(part.toStdString(), path.toStdString());
}

void MediaStore::setValidity(const QString &key, const QDateTime &until)
{
    withIndex([&] { SqlQuery(*m_index, "UPDATE files SET valid_until = ? WHERE key = ?", until, key).run(); });
}

int MediaStore::remove(const QStringList &keys)
{
    return withIndex([&] {
        int removed = 0;
        SQLite::Transaction removal(*m_index);
        for (const QString &key : keys) {
            SqlQuery entry(*m_index, "DELETE FROM files WHERE key = ? RETURNING name", key);
            if (!entry.next())
                continue;
            const QString name = entry.text(0);
            removed += QFile::exists(m_folder + u'/' + name);
            removeFile(name);
        }
        removal.commit();
        return removed;
    });
}

void MediaStore::clear()
{
    m_statements.reset();
    m_index.reset();
    for (const char *ending : {"", "-wal", "-shm"})
        QFile::remove(m_indexPath + QLatin1String(ending));
    QDir(m_folder).removeRecursively();
}

void MediaStore::removeFile(const QString &name) const
{
    QFile::remove(m_folder + u'/' + name);
    QFile::remove(m_folder + u'/' + name + ".mp4"_L1);      // the copy for a player that goes by the name
}

void MediaStore::dropOld()
{
    const QDateTime now = Clock::current().now();
    if (m_nextSweep.isValid() && now < m_nextSweep)
        return;
    m_nextSweep = now.addSecs(secondsBetweenSweeps);
    SQLite::Transaction sweep(*m_index);
    SqlQuery old(*m_index,
                 "DELETE FROM files WHERE used_at < ?"
                 " OR key IN (SELECT key FROM files ORDER BY name LIKE 'strangers/%', used_at DESC LIMIT -1 OFFSET ?) RETURNING name",
                 now.addDays(-daysOfRest), mostFiles);
    while (old.next())
        removeFile(old.text(0));
    sweep.commit();
}
