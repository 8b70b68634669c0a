#include "app_cache_manager.h"

#include "media_folders.h"
#include "services/transport/api_exception.h"
#include "utils/clock.h"

#include <QFileInfo>

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Where the service says nothing, and whatever other hosts say: with less they would learn of each look.
QDateTime usualValidity()
{
    return Clock::current().now().addDays(30);
}

// Players and the desktop go by it.
QString extensionOf(const QUrl &url)
{
    static const QRegularExpression usual(u"^[a-z0-9]{1,8}$"_s);
    const QString extension = QFileInfo(url.path()).suffix().toLower();
    return usual.match(extension).hasMatch() ? extension : QString();
}

} // namespace

AppCacheManager::AppCacheManager(const Folders &folders)
    : m_folders{folders.cache + "/koltaImageCache"_L1, folders.temporary + "/koltaImageCache"_L1},
      m_files(folders.temporary), m_foreignFiles(folders.temporary, 30s), m_store(m_folders[0])
{
    m_cleaner.run([folders = m_folders] { media_folders::moveFiles(folders[1], folders[0]); });
}

// Files

QCoro::Task<MediaStore::File> AppCacheManager::find(QString key)
{
    return m_librarian.run([this, key] { return m_store.find(key); });
}

QCoro::Task<QString> AppCacheManager::findFile(QString key)
{
    const MediaStore::File file = co_await find(key);
    co_return file.path;
}

QCoro::Task<QString> AppCacheManager::getFile(MediaRequest request)
{
    if (request.key.isEmpty())
        request.key = request.url;
    const MediaStore::File stored = co_await find(request.key);
    if (stored.path.isNull())
        co_return co_await fetch(request);
    if (stored.validUntil <= Clock::current().now()) {
        if (!request.isForView)
            co_return co_await fetch(request);
        renew(request);
    }
    co_return stored.path;
}

QCoro::Task<> AppCacheManager::renew(MediaRequest request)
{
    try {
        if (!isConfigured(QUrl(request.url))) {             // first of all: a host that fails isn't asked at each look, either
            auto noting = m_librarian.run([this, key = request.key, until = usualValidity()] { m_store.setValidity(key, until); });
            co_await noting;
        }
        co_await fetch(request);
    } catch (const std::exception &failure) {
        qInfo("[Media] a stored file was not renewed: %s", failure.what());
    }
}

QCoro::Task<QString> AppCacheManager::fetch(MediaRequest request)
{
    const auto running = m_fetches.value(request.key);
    const bool isRunning = running && running->isWanted();
    const auto fetch = isRunning ? running : std::make_shared<Fetch>();
    fetch->askers.append(request.stop);
    if (request.progress) {
        fetch->listeners.append(request.progress);
        if (fetch->received > 0)
            request.progress(fetch->received, fetch->size);
    }
    if (!isRunning) {
        m_fetches.insert(request.key, fetch);
        run(request, fetch);
    }
    const std::stop_callback onStop(request.stop, [fetch] {
        std::stop_source stop = fetch->stop;                // this may go with the download
        if (!fetch->isWanted())
            stop.request_stop();
    });
    const Deferred<QString> file = fetch->file;
    co_return co_await file;
}

QCoro::Task<> AppCacheManager::run(MediaRequest request, std::shared_ptr<Fetch> fetch)
{
    request.progress = [fetch](qint64 received, std::optional<qint64> size) {
        fetch->received = received;
        fetch->size = size;
        for (const auto &listener : std::as_const(fetch->listeners))
            listener(received, size);
    };
    request.stop = fetch->stop.get_token();
    QString path;
    std::exception_ptr failure;
    const Turn contents = m_contents.current();
    try {
        const QUrl url(request.url);
        const bool isForeign = !isConfigured(url);
        DeadAwareFileService &files = isForeign ? m_foreignFiles : m_files;
        const DeadAwareFileService::Download file = co_await files.fetch(request);
        if (!contents.isCurrent() || request.stop.stop_requested())
            throw TransportException(TransportException::Cancelled, QStringLiteral("nobody wants it any more"));
        const QDateTime validUntil = isForeign ? usualValidity() : file->validUntil().value_or(usualValidity());
        const auto place = isForeign ? MediaStore::strangers : QLatin1StringView();
        path = co_await store(request.key, file->path(), extensionOf(url), validUntil, place);
    } catch (...) {
        failure = std::current_exception();
    }
    if (m_fetches.value(request.key) == fetch)
        m_fetches.remove(request.key);
    if (failure)
        fetch->file.fail(failure);
    else
        fetch->file.resolve(path);
}

void AppCacheManager::leaveConnections()
{
    m_files.leaveConnections();
    m_foreignFiles.leaveConnections();
}

QCoro::Task<> AppCacheManager::putFile(QString url, QString sourcePath, QString key, QString extension)
{
    co_await store(key.isEmpty() ? url : key, sourcePath, extension, usualValidity());
}

QCoro::Task<QString> AppCacheManager::store(QString key, QString sourcePath, QString extension, QDateTime validUntil,
                                            QLatin1StringView place)
{
    auto storing = m_librarian.run([=, this] {
        const QString path = m_store.put(key, sourcePath, extension, validUntil, place);
        return std::pair(path, QFileInfo(path).size());
    });
    const auto [path, size] = co_await storing;
    Share &share = place.isEmpty() ? m_own : m_strangers;
    share.bytes += size;
    if (const qint64 mostBytes = m_mostBytes / 10 * share.tenths; share.bytes > mostBytes)
        prune(share, mostBytes / 10 * 9, path);             // so that the next ones find room
    co_return path;
}

QCoro::Task<int> AppCacheManager::removeKeys(QStringList keys)
{
    for (const QString &key : std::as_const(keys)) {
        if (const auto fetch = m_fetches.take(key))         // it would be stored after all
            fetch->stop.request_stop();
    }
    return m_librarian.run([this, keys] { return m_store.remove(keys); });
}

// Room on the disk

QCoro::Task<qint64> AppCacheManager::getCacheSizeBytes()
{
    return m_cleaner.run([folders = m_folders] { return media_folders::sizeOf(folders); });
}

QCoro::Task<> AppCacheManager::setMaxSizeMB(int megabytes)
{
    m_mostBytes = megabytes * qint64(1 << 20);
    co_await prune(m_strangers, m_mostBytes / 10 * m_strangers.tenths);
    co_await prune(m_own, m_mostBytes - m_strangers.bytes);
}

// The new file is kept, however large: somebody is about to open it.
QCoro::Task<> AppCacheManager::prune(Share &share, qint64 mostBytes, QString kept)
{
    share.bytes = 0;                        // what is stored meanwhile comes on top
    auto pruning = m_cleaner.run([folders = share.folders, mostBytes, kept] { return media_folders::prune(folders, mostBytes, kept); });
    const qint64 left = co_await pruning;
    share.bytes += std::min(left, mostBytes);               // else each file that follows a very large one would be a reason to look again
}

QCoro::Task<> AppCacheManager::clearCache()
{
    m_contents.next();                      // what is still on its way belongs to what was there
    m_fetches.clear();
    return m_librarian.run([this] {
        m_store.clear();
        media_folders::remove(m_folders);
    });
}
