#pragma once

#include <QDateTime>
#include <QStringList>

#include <memory>

class StatementCache;
namespace SQLite {
class Database;
}

// The stored media files, and the index that leads from their keys to them. It works on one thread. All that is in it
// can be fetched again, so a damaged index is simply begun anew.
class MediaStore
{
public:
    explicit MediaStore(const QString &folder);         // the index lies beside it, under the same name
    ~MediaStore();

    struct File
    {
        QString path;                       // null = not there
        QDateTime validUntil;               // as the service has said
    };
    File find(const QString &key);
    // Keeps a copy. Sources near the folder are the program's own, which nobody writes to again: they share the disk
    // space with it.
    QString put(const QString &key, const QString &source, const QString &extension, const QDateTime &validUntil,
                QLatin1StringView place = {});          // throws
    static constexpr QLatin1StringView strangers{"strangers/"};     // a place within the folder; of too many files its own go first
    void setValidity(const QString &key, const QDateTime &until);
    int remove(const QStringList &keys);    // how many there were
    void clear();

private:
    template<typename Work>
    auto withIndex(Work work);
    void open();
    void dropOld();
    void store(const QString &source, const QString &path) const;
    void removeFile(const QString &name) const;

    const QString m_folder;
    const QString m_indexPath;
    std::unique_ptr<SQLite::Database> m_index;
    std::unique_ptr<StatementCache> m_statements;
    QDateTime m_nextSweep;
};
