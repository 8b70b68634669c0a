#include "folder_photo_library.h"

#include "utils/background.h"
#include "utils/unreadable_pictures.h"
#include "utils/whole_file.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QDirIterator>
#include <QSet>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

PhotoAsset::Type typeOf(const QString &path)
{
    static const QStringList pictures{"jpg", "jpeg", "png", "gif", "webp"}, films{"mp4", "mov", "m4v", "webm"};
    const QString ending = QFileInfo(path).suffix().toLower();
    return pictures.contains(ending) ? PhotoAsset::Image : films.contains(ending) ? PhotoAsset::Video : PhotoAsset::Other;
}

bool isClosed(const QString &folder)
{
    const QFileInfo info(folder);
    return info.exists() && !(info.isReadable() && info.isExecutable());
}

} // namespace

QCoro::Task<PhotoLibrary::Access> FolderPhotoLibrary::requestAccess()
{
    const auto closed = std::count_if(m_folders.begin(), m_folders.end(), isClosed);
    co_return closed == 0 ? Authorised : closed < m_folders.size() ? Limited : Refused;
}

// The file manager changes who may read a folder.
void FolderPhotoLibrary::openSettings()
{
    inBackground(m_fileManager.share({m_folders.first()}));
}

FolderPhotoLibrary::Found FolderPhotoLibrary::look(const QStringList &folders)
{
    struct File
    {
        QString path;
        QDateTime time;
        PhotoAsset::Type type;
    };
    QList<File> files;
    QSet<QString> known;                                            // one folder may lie in another, or be the same
    for (const QString &folder : folders) {
        const bool isHome = QDir(folder) == QDir::home();           // where nothing better is set
        QDirIterator found(folder, QDir::Files | QDir::Readable, isHome ? QDirIterator::NoIteratorFlags : QDirIterator::Subdirectories);
        while (found.hasNext()) {
            const QString path = found.next();
            const PhotoAsset::Type type = typeOf(path);
            if (type == PhotoAsset::Other || known.contains(path))
                continue;
            known.insert(path);
            files.append({path, found.fileInfo().lastModified(), type});
        }
    }
    std::stable_sort(files.begin(), files.end(), [](const File &one, const File &other) { return one.time > other.time; });
    if (files.isEmpty())
        return {};
    const PhotoAlbum all;
    Found result{.albums = {all}};
    for (const File &file : std::as_const(files)) {
        const PhotoAsset asset{file.path, file.type};
        const QDir folder = QFileInfo(file.path).dir();
        if (!result.assets.contains(folder.path()))
            result.albums.append({folder.path(), folder.dirName()});
        result.assets[folder.path()].append(asset);
        result.assets[all.id].append(asset);
    }
    if (result.albums.size() == 2)                                  // it is the same as all
        result.albums.removeLast();
    return result;
}

QCoro::Task<QList<PhotoAlbum>> FolderPhotoLibrary::albums()
{
    const auto work = [folders = m_folders] { return look(folders); };
    m_found = co_await m_librarian.run(work);
    co_return QList<PhotoAlbum>(m_found.albums);
}

QCoro::Task<int> FolderPhotoLibrary::count(PhotoAlbum album)
{
    co_return int(m_found.assets.value(album.id).size());
}

QCoro::Task<QList<PhotoAsset>> FolderPhotoLibrary::assets(PhotoAlbum album, int from, int count)
{
    co_return m_found.assets.value(album.id).mid(from, count);
}

// Another film may come to lie there.
QString FolderPhotoLibrary::thumbnailPath(const PhotoAsset &film) const
{
    const QByteArray origin = film.id.toUtf8() + QByteArray::number(QFileInfo(film.id).lastModified().toMSecsSinceEpoch());
    return m_temporary + "/thumbnail_"_L1 + QString::fromLatin1(QCryptographicHash::hash(origin, QCryptographicHash::Sha1).toHex()) + ".jpg"_L1;
}

// Pictures are scaled where they are drawn.
QCoro::Task<QString> FolderPhotoLibrary::thumbnail(PhotoAsset asset)
{
    if (asset.type != PhotoAsset::Video)
        co_return asset.id;
    const QString path = thumbnailPath(asset);
    const Turnstile::Pass pass = co_await m_films.enter();
    if (QFileInfo(path).size() > 0)
        co_return path;
    Trial &trial = m_trials.try_emplace(path, path).first->second;          // the picker asks each time that it opens
    if (!trial.isWorthOne())
        co_return QString();
    const QStringList arguments = Ffmpeg::quietly() + Ffmpeg::input(asset.id)
        + QStringList{"-map", "0:v:0", "-vf", "scale=w=300:h=300:force_original_aspect_ratio=increase", "-frames:v", "1", "-q:v", "4",
                      "-c:v", "mjpeg", "-f", "image2pipe", "pipe:1"};
    const Ffmpeg::Run run = m_ffmpeg.start({.film = asset.id}, u"ffmpeg"_s, arguments, 10s);
    const std::optional<QByteArray> picture = co_await run.output;
    if (!picture || picture->isEmpty()) {
        if (picture || *run.blame != Trial::None)
            trial.fail(picture ? Trial::Surely : *run.blame);
        co_return QString();
    }
    const auto keep = [path, picture] { return WholeFile(path).put(*picture); };
    const bool isKept = co_await m_librarian.run(keep);     // the disk may be full
    co_return isKept ? path : QString();
}

QCoro::Task<std::chrono::seconds> FolderPhotoLibrary::duration(PhotoAsset video)
{
    const Turnstile::Pass pass = co_await m_films.enter();
    if (UnreadablePictures::has(thumbnailPath(video)))
        co_return 0s;
    const std::optional<Ffmpeg::Info> info = co_await m_ffmpeg.getMediaInfo(video.id);
    co_return info ? std::chrono::duration_cast<std::chrono::seconds>(info->duration) : 0s;
}

QCoro::Task<bool> FolderPhotoLibrary::isOnDevice(PhotoAsset asset)
{
    co_return QFileInfo::exists(asset.id);
}

QCoro::Task<QString> FolderPhotoLibrary::file(PhotoAsset asset, Progress)
{
    co_return QFileInfo::exists(asset.id) ? asset.id : QString();
}
