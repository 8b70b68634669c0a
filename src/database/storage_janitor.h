#pragma once

#include <QStringList>

#include <functional>

// Clears away files that the program has made and needs no more. On the desktop no file falls under it: the uploads
// that still wait for theirs are asked all the same, so that a rule added here can't take one from them.
class StorageJanitor
{
public:
    using Source = std::function<QStringList()>;

    void addPendingSource(Source filesInUse) { m_pendingSources.append(std::move(filesInUse)); }
    QStringList filesInUse() const
    {
        QStringList files;
        for (const Source &source : m_pendingSources)
            files += source();
        return files;
    }
    qint64 sizeBytes() const { return 0; }          // of the files that a clean-up would remove
    void clean() {}

private:
    QList<Source> m_pendingSources;
};
