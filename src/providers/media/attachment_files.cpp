#include "attachment_files.h"

#include "fetched_or_own.h"
#include "file_formats.h"
#include "kept_files.h"
#include "platform/machine.h"
#include "services/media/media_file_cache.h"
#include "services/transport/api_exception.h"
#include "services/transport/api_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/errors.h"
#include "utils/file_name.h"
#include "utils/media_key.h"
#include "utils/size_text.h"

#include <QCryptographicHash>
#include <QDir>
#include <QPointer>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

QString madeName(const char *start, const Attachment &file)
{
    const QString ending = kept_files::subtype(file.mimeType, u"jpg"_s);
    return safeFileName(QLatin1StringView(start) + QString::number(file.id) + u'.' + ending, u"file"_s);
}

} // namespace

// While one lives, the file's message shows that it is on its way.
class AttachmentFiles::Busy
{
public:
    Busy(AttachmentFiles &files, qint64 id) : m_files(&files), m_id(id) {}
    Busy(const Busy &) = delete;
    ~Busy()
    {
        if (!m_files)                       // a viewer or a dialog can take longer than the program
            return;
        m_files->m_transfers.remove(m_id);
        emit m_files->transferChanged(m_id);
    }

private:
    const QPointer<AttachmentFiles> m_files;
    const qint64 m_id;
};

AttachmentFiles::AttachmentFiles(const Machine &machine, ApiService &api, FileDownloads &downloads, MediaFileCache &media)
    : m_folders(machine.folders), m_opener(*machine.opener), m_dialogs(*machine.dialogs), m_clipboard(*machine.clipboard),
      m_share(*machine.share), m_api(api), m_downloads(downloads), m_media(media)
{
    connect(&m_clipboard, &Clipboard::changed, this, [this] { m_copies.next(); });
}

QCoro::Task<> AttachmentFiles::open(Attachment file)
{
    const Busy busy(*this, file.id);
    const QString path = co_await copyOf(file);
    showStatus(file.id, fixedText<"openingFile">());
    const auto work = [path] { return file_formats::isBlockedFile(path); };
    const bool isBlocked = co_await m_disk.run(work);
    if (isBlocked)
        throw BlockedFile();
    co_await m_opener.openFile(path);
}

QCoro::Task<QString> AttachmentFiles::keep(Attachment file)
{
    const Busy busy(*this, file.id);
    const QString copy = co_await copyOf(file);
    showStatus(file.id, fixedText<"savingFile">());
    const auto work = [copy, folder = m_folders.downloads] {
        return kept_files::copyInto(folder, QFileInfo(copy).fileName(), copy);
    };
    co_return co_await m_disk.run(work);
}

QCoro::Task<bool> AttachmentFiles::save(Attachment file, QString title)
{
    const Turn life = m_life.current();
    const Busy busy(*this, file.id);
    const QString name = kept_files::nameFor(file, Clock::current().now());
    const QTemporaryDir folder(m_folders.temporary + "/save-XXXXXX");
    if (!folder.isValid())
        throw std::runtime_error(folder.errorString().toStdString());
    QString source = co_await storedFile(file);
    if (source.isNull()) {
        source = folder.filePath(name);
        co_await fetch(file, source, FileRequest::AtOnce);
    }
    const std::optional<QString> target = co_await m_dialogs.saveFile(title, name);
    if (!target || !life.isCurrent())
        co_return false;
    const auto work = [source, target] { kept_files::copy(source, *target); };
    co_await m_disk.run(work);
    co_return true;
}

QCoro::Task<AttachmentFiles::SavedFiles> AttachmentFiles::saveAll(QList<Attachment> files, QString title, std::function<void(bool)> tell)
{
    const std::stop_token stop = m_stop.get_token();
    SavedFiles result;
    for (const Attachment &file : std::as_const(files)) {
        bool isSaved = false, hasFailed = false;
        try {
            isSaved = co_await save(file, title);
        } catch (const std::exception &error) {
            qWarning("Save attachment error: %s", error.what());
            hasFailed = true;
        }
        if (stop.stop_requested() || (!isSaved && !hasFailed))
            break;
        result.saved += isSaved;
        result.failed += hasFailed;
        if (tell)
            tell(isSaved);
    }
    co_return result;
}

// The copy that is opened lies in a folder of its own: other files have the same names.
QString AttachmentFiles::placeOf(const Attachment &file) const
{
    const QByteArray origin = QCryptographicHash::hash(file.path.toUtf8(), QCryptographicHash::Sha1).toHex().left(16);
    const QDir folder(m_folders.temporary + u"/attachments/%1-%2"_s.arg(file.id).arg(QLatin1StringView(origin)));
    folder.mkpath(u"."_s);
    return folder.filePath(safeFileName(file.filename, u"file_%1"_s.arg(file.id)));
}

QCoro::Task<QString> AttachmentFiles::copyOf(Attachment file)
{
    if (const QString unsent = file.unsentFile(); !unsent.isNull())
        co_return unsent;
    const QFileInfo copy(placeOf(file));
    const bool isThere = copy.isFile() && (file.size ? copy.size() == *file.size : copy.size() > 0);
    if (!isThere)
        co_await fetch(file, copy.filePath(), FileRequest::AtOnce);
    QFile::setPermissions(copy.filePath(), QFile::ReadOwner);          // its program asks where to save what is changed
    co_return copy.filePath();
}

QCoro::Task<> AttachmentFiles::fetch(Attachment file, QString path, FileRequest::Token token)
{
    if (file.path.isEmpty())
        throw std::runtime_error("the service hasn't got it yet");
    showStatus(file.id, fixedText<"connecting">());
    FileRequest request;
    request.url = file.fullUrl();
    request.path = path;
    request.token = token;
    request.size = file.size;
    request.progress = [this, id = file.id](qint64 received, qint64 size) { showProgress(id, received, size); };
    request.stop = m_stop.get_token();
    QString own;
    try {
        co_await m_downloads.fetch(request);
    } catch (...) {                         // there is no connection, say
        own = file.sameFile();
        if (own.isNull() || request.stop.stop_requested())
            throw;
    }
    if (own.isNull())
        co_return;
    const auto work = [own, path] { kept_files::copy(own, path); };
    co_await m_disk.run(work);
}

// Copying and sharing

QCoro::Task<AttachmentFiles::Copied> AttachmentFiles::copyPictures(QList<Attachment> pictures)
{
    const std::stop_token stop = m_stop.get_token();
    const Turn newest = m_copies.next();
    QStringList paths;
    for (const Attachment &picture : std::as_const(pictures)) {
        if (stop.stop_requested())
            co_return Copied::none;
        const QString path = co_await pictureCopy(picture);
        if (!path.isNull())
            paths.append(path);
    }
    if (!newest.isCurrent())
        co_return Copied::tooLate;
    if (paths.isEmpty())
        co_return Copied::none;
    if (pictures.size() > 1 && m_clipboard.setFiles(paths))
        co_return Copied::all;
    const bool isCopied = co_await m_clipboard.setImage(paths.first());
    co_return isCopied ? Copied::all : Copied::none;
}

// Its own file, as the cache may drop what the clipboard still names.
QCoro::Task<QString> AttachmentFiles::pictureCopy(Attachment picture)
{
    const Busy busy(*this, picture.id);
    const QString path = m_folders.temporary + u'/' + madeName("copy_", picture);
    try {
        co_await bring(picture, path);
        co_return path;
    } catch (const std::exception &error) {
        qWarning("Copy attachments error: %s", error.what());
    }
    co_return QString();
}

// What is here already is copied, also without a network.
QCoro::Task<> AttachmentFiles::bring(Attachment file, QString path)
{
    const std::stop_token stop = m_stop.get_token();
    const QString stored = co_await storedFile(file);
    if (stop.stop_requested())
        throw TransportException(TransportException::Cancelled, "The account has changed");
    const auto work = [stored, path] { kept_files::copy(stored, path); };
    if (stored.isNull())
        co_await fetch(file, path, FileRequest::WhenAsked);
    else
        co_await m_disk.run(work);
}

QCoro::Task<QString> AttachmentFiles::storedFile(Attachment file)
{
    if (file.path.isEmpty())
        co_return file.unsentFile();
    const QString address = file.fullUrl();
    const QStringList keys{file.cacheKey(), address, mediaKeyOf(address)};            // each view has its own
    for (const QString &key : keys) {
        const QString path = co_await m_media.findFile(key);
        if (!path.isNull())
            co_return path;
    }
    co_return QString();
}

QCoro::Task<bool> AttachmentFiles::share(QList<Attachment> files)
{
    QTemporaryDir folder(m_folders.temporary + "/share-XXXXXX");
    const std::stop_token stop = m_stop.get_token();
    QStringList paths;
    for (const Attachment &file : std::as_const(files)) {
        if (stop.stop_requested())
            co_return false;
        const Busy busy(*this, file.id);
        const QString path = kept_files::freePath(folder.path(), safeFileName(file.filename, madeName("media_", file)));
        try {
            co_await bring(file, path);
            paths.append(path);
        } catch (const std::exception &error) {
            qWarning("Share error: %s", error.what());
        }
    }
    if (paths.isEmpty())
        co_return false;
    folder.setAutoRemove(false);
    co_await m_share.share(paths);
    co_return true;
}

// What has been seen

static QString seenName(const Attachment &file)
{
    return safeFileName(file.filename, u"kolta_%1.%2"_s.arg(file.id).arg(file.isVideo() ? u"mp4"_s : u"jpg"_s));
}

QCoro::Task<QString> AttachmentFiles::fetchAttachmentFile(Attachment file)
{
    if (const QString unsent = file.unsentFile(); !unsent.isNull())
        co_return unsent;
    const std::stop_token stop = m_stop.get_token();
    QString stored = co_await m_media.findFile(file.cacheKey());        // out of date or not: it is what is seen
    if (stored.isNull() && !stop.stop_requested()) {
        co_await m_api.token();                                 // from now on the headers know it
        MediaRequest request{.url = file.fullUrl(), .key = file.cacheKey(), .kind = DownloadKind::Media};
        request.headers = m_api.mediaHeaders();
        request.stop = stop;
        stored = co_await fetchedOrOwn(m_media.getFile(request), file);
    }
    if (stop.stop_requested())                                  // somebody else wanted it, too
        throw TransportException(TransportException::Cancelled, "The account has changed");
    const QString name = safeFileName(file.filename, QString());
    const QString ending = u'.' + (file.isVideo() ? u"mp4"_s : name.contains(u'.') ? name.section(u'.', -1) : u"jpg"_s);
    if (stored.endsWith(ending, Qt::CaseInsensitive))
        co_return stored;
    const QString copy = m_folders.temporary + u"/kolta_media_%1"_s.arg(file.id) + ending;
    const auto work = [stored, copy] { kept_files::copy(stored, copy); };
    co_await m_disk.run(work);
    co_return copy;
}

QCoro::Task<bool> AttachmentFiles::saveSeen(Attachment file, QString title)
{
    const Turn life = m_life.current();
    const QString source = co_await fetchAttachmentFile(file);
    const std::optional<QString> target = co_await m_dialogs.saveFile(title, seenName(file));
    if (!target || !life.isCurrent())
        co_return false;
    const auto work = [source, target] { kept_files::copy(source, *target); };
    co_await m_disk.run(work);
    co_return true;
}

QCoro::Task<> AttachmentFiles::saveSeenInto(QString folder, Attachment file)
{
    const QString source = co_await fetchAttachmentFile(file);
    const auto work = [folder, name = seenName(file), source] { kept_files::copyInto(folder, name, source, 1); };
    co_await m_disk.run(work);
}

QCoro::Task<bool> AttachmentFiles::copySeen(Attachment picture)
{
    const Turn newest = m_copies.next();
    const QString path = co_await fetchAttachmentFile(picture);
    if (!newest.isCurrent())
        co_return false;
    const bool isCopied = co_await m_clipboard.setImage(path);
    if (!isCopied)
        throw std::runtime_error("not a picture");
    co_return true;
}

// The cache's names say nothing, and its files may go at any time.
QCoro::Task<> AttachmentFiles::shareSeen(QList<Attachment> files)
{
    QTemporaryDir folder(m_folders.temporary + "/share-XXXXXX");
    QStringList paths;
    for (const Attachment &file : std::as_const(files)) {
        const QString source = co_await fetchAttachmentFile(file);
        const auto work = [folder = folder.path(), name = seenName(file), source] { return kept_files::copyInto(folder, name, source); };
        paths.append(co_await m_disk.run(work));
    }
    folder.setAutoRemove(false);
    co_await m_share.share(paths);
}

// What messages show

void AttachmentFiles::show(qint64 attachmentId, const FileTransfer &transfer)
{
    m_transfers[attachmentId] = transfer;
    emit transferChanged(attachmentId);
}

void AttachmentFiles::showStatus(qint64 attachmentId, const QString &status)
{
    show(attachmentId, {true, transferOf(attachmentId).progress, status});
}

void AttachmentFiles::showProgress(qint64 attachmentId, qint64 received, qint64 size)
{
    const QString arrived = size_text::rounded(received);
    if (size > 0)
        show(attachmentId, {true, std::min(1., double(received) / double(size)),
                            (received > 0 ? arrived : u"0"_s) + " / "_L1 + size_text::rounded(size)});
    else
        show(attachmentId, {true, 0, received > 0 ? fixedText<"bytesArrived">().arg(arrived) : fixedText<"loading">()});
}

void AttachmentFiles::forgetAccount()
{
    m_stop.request_stop();
    m_stop = std::stop_source();
}

// After what is still being copied elsewhere, which nobody who leaves waits for.
void AttachmentFiles::removeCopies()
{
    const QString folder = m_folders.temporary + u"/attachments"_s;
    const auto work = [folder] { QDir(folder).removeRecursively(); };
    inBackground(m_disk.run(work));
}
