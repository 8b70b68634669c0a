#pragma once

#include "services/transport/download_rules.h"
#include "services/transport/http_message.h"
#include "utils/turns.h"

#include <QCoroTask>

#include <functional>
#include <stop_token>

struct MediaRequest
{
    QString url;
    QString key = {};                       // an exact text, the only way to the file later; null = the address
    DownloadKind kind = DownloadKind::Picture;
    bool isForView = false;                 // a copy that is out of date will do, and is renewed meanwhile
    // What goes with the request to an address, asked for each one that a redirect leads to; none = nothing.
    std::function<Headers(const QUrl &)> headers = {};
    std::function<void(qint64 received, std::optional<qint64> size)> progress = {};     // in bytes
    std::stop_token stop = {};              // ends the download, unless somebody else wants the same file
};

// The cache of downloaded media files, by key.
class MediaFileCache
{
public:
    virtual ~MediaFileCache() = default;

    virtual QCoro::Task<QString> getFile(MediaRequest request) = 0;         // the path, fetched when needed; throws
    virtual QCoro::Task<QString> findFile(QString key) = 0;                 // null when it is not there
    virtual QCoro::Task<> putFile(QString url, QString sourcePath, QString key, QString extension) = 0;     // throws
    virtual QCoro::Task<int> removeKeys(QStringList keys) = 0;              // how many there were

    Turn life() const { return m_life.current(); }                          // ends with the cache
    Turn contents() const { return m_contents.current(); }                  // ends when all of it is thrown away

protected:
    Turns m_contents;

private:
    Turns m_life;
};
