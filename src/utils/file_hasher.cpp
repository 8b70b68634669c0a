/*
 * Hashes files on the global thread pool and shares one result between callers that ask for the
 * same unchanged file, even while the work still runs.
 */
#include "file_hasher.h"

#include <QCryptographicHash>
#include <QFile>
#include <QFileInfo>
#include <QPromise>
#include <QThreadPool>

#include <qcorofuture.h>

namespace {

using Result = std::optional<HashResult>;

Result hashOf(const QString &path)
{
    QFile file(path);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    if (!file.open(QIODevice::ReadOnly) || !hash.addData(&file) || file.error() != QFile::NoError)
        return std::nullopt;
    return HashResult{QString::fromLatin1(hash.result().toHex()), file.pos()};
}

QFuture<Result> hashOnWorker(const QString &path)
{
    // QPromise cannot be copied, but the function object given to the pool must be; hence the
    // shared pointer.
    const auto promise = std::make_shared<QPromise<Result>>();
    promise->start();
    QThreadPool::globalInstance()->start([promise, path] {
        promise->addResult(hashOf(path));
        promise->finish();
    });
    return promise->future();
}

} // namespace

QCoro::Task<Result> FileHasher::computeHash(QString path)
{
    const QFileInfo file(path);
    // This is no coroutine itself: the reference into m_known is done with before anything can
    // suspend, and resultOf() holds its own copy of the future.
    Known &known = m_known[path];
    // A new entry has a finished future without results, so resultCount() is asked before
    // result(). A failure counts as none and is tried again.
    const bool hasNone = known.result.isFinished() && (known.result.resultCount() == 0 || !known.result.result());
    if (hasNone || known.modified != file.lastModified() || known.size != file.size())
        known = {file.lastModified(), file.size(), hashOnWorker(path)};
    return resultOf(known.result);
}

QCoro::Task<Result> FileHasher::resultOf(QFuture<Result> work)
{
    co_return co_await work;
}
