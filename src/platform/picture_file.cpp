#include "picture_file.h"

#include "apart/shared_memory.h"

#include <QBuffer>
#include <QCryptographicHash>
#include <QFileInfo>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <QSet>

#include <stdexcept>

#include <fcntl.h>

using decoder::Wish;

namespace {

Wish wishFor(QSize place, PictureFit fit, qint64 most)
{
    return {.width = quint32(std::max(0, place.width())), .height = quint32(std::max(0, place.height())),
            .isWithin = fit == PictureFit::Within, .most = most};
}

std::shared_ptr<PictureReader> openFile(const QString &path, const Wish &wish, PictureReader::Use use)
{
    auto file = std::make_unique<QFile>(path);
    if (!file->open(QIODevice::ReadOnly))
        return nullptr;
    const QString name = path + QString::number(QFileInfo(*file).lastModified().toMSecsSinceEpoch());      // another file may come to lie there
    return PictureReader::apart(std::move(file), name, wish, use);
}

// Asked what a file is, some of the system's readers read all of it.
QByteArray ownFormat(const QByteArray &start)
{
    static const QSet<QByteArray> photos{"heic", "heix", "heim", "heis", "hevc", "hevx", "mif1", "msf1"};
    if (start.startsWith("BM"))
        return "bmp";
    return start.mid(4, 4) == "ftyp" && photos.contains(start.mid(8, 4)) ? "heic" : QByteArray();
}

QImage readCopiedBmp(QByteArray bytes)
{
    QBuffer buffer(&bytes);
    QImageReader picture(&buffer, "bmp");
    const QSize size = picture.size();
    return qint64(size.width()) * size.height() > mostPixelsOfPhoto ? QImage() : picture.read();
}

QImage readBytes(const QByteArray &bytes, qint64 most, PictureReader::Use use)
{
    if (pictureFormat(bytes).isNull())
        return {};
    const SharedMemory memory(size_t(bytes.size()));
    if (!memory.data())
        return {};
    std::copy(bytes.begin(), bytes.end(), memory.data());
    auto file = std::make_unique<QFile>();
    file->open(fcntl(memory.handle(), F_DUPFD_CLOEXEC, 0), QIODevice::ReadOnly, QFileDevice::AutoCloseHandle);
    const QString name = QString::fromLatin1(QCryptographicHash::hash(bytes, QCryptographicHash::Sha1).toHex());
    const auto picture = PictureReader::apart(std::move(file), name, {.most = most}, use);
    return picture ? picture->read() : QImage();
}

} // namespace

std::shared_ptr<PictureReader> openPicture(const QString &path, QSize place, PictureFit fit, qint64 most)
{
    return openFile(path, wishFor(place, fit, most), PictureReader::ToShow);
}

std::shared_ptr<PictureReader> openPictureToSave(const QString &path)
{
    return openFile(path, {.most = mostPixelsOfPhoto}, PictureReader::ToSave);
}

std::shared_ptr<PictureReader> openMovingPicture(const QString &path, QSize place, PictureFit fit)
{
    Wish wish = wishFor(place, fit, mostPixelsOfMany);
    wish.isCounted = true;
    return openFile(path, wish, PictureReader::ToMove);
}

std::shared_ptr<PictureReader> openOwnPicture(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return nullptr;
    const QByteArray start = file.peek(12);
    if (!pictureFormat(start).isNull())
        return openFile(path, {.isCounted = true, .isShrunkLater = true, .most = decoder::mostPixelsOfOwn}, PictureReader::ToSave);
    const QByteArray format = ownFormat(start);
    return format.isNull() ? nullptr : PictureReader::here(path, format);
}

QImage readTinyPicture(const QByteArray &bytes)
{
    return readBytes(bytes, 400 * 400, PictureReader::ToShow);
}

QImage readCopiedPicture(const QByteArray &bytes)
{
    return bytes.startsWith("BM") ? readCopiedBmp(bytes) : readBytes(bytes, mostPixelsOfPhoto, PictureReader::ToSave);
}

QSize uprightSize(const PictureReader &picture)
{
    return picture.isTurned() ? picture.size().transposed() : picture.size();
}

QImage onPaper(const QImage &picture)
{
    if (!picture.hasAlphaChannel())
        return picture;
    QImage paper(picture.size(), QImage::Format_RGB32);
    paper.fill(Qt::white);
    QPainter(&paper).drawImage(0, 0, picture);
    return paper;
}

void savePicture(const QImage &picture, const QString &path, int quality)
{
    QFile file(path);
    QImageWriter writer(&file, QFileInfo(path).suffix().toLatin1());
    writer.setQuality(quality);
    if (file.open(QIODevice::WriteOnly) && writer.write(picture) && file.flush())       // its end may not fit on the disk
        return;
    const QString error = file.error() == QFile::NoError ? writer.errorString() : file.errorString();
    file.close();
    QFile::remove(path);                    // by itself it wouldn't, as its rest can't be written
    throw std::runtime_error(error.toStdString());
}
