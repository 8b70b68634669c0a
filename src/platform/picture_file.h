#pragma once

#include <QImageReader>

#include <memory>

// Pictures that others have sent, or that the user has from anywhere. They may be made to harm: all of them are opened here.

constexpr qint64 mostPixelsOfPhoto = 64'000'000;        // all of them in memory
constexpr qint64 mostPixelsOfMany = 4'000'000;          // of what is shown by the dozen, and of whatever moves

enum class PictureFit {
    Covering,                               // fills its place; what juts out of it far is not even read
    Within                                  // is seen as a whole
};

// Ready to read(): upright, and no larger than the place in which it is drawn, in pixels of the screen (an empty one =
// as large as it is). An animation gives its next frame with each further call. Null when the first bytes are not those
// of a JPEG, PNG, GIF, WebP or the icon of a site, or when it has too many pixels: more than `most`, and more
// than 256 million where they needn't all be unpacked. Never on the window's thread: reading takes its time.
std::shared_ptr<QImageReader> openPicture(const QString &path, QSize place = {}, PictureFit fit = PictureFit::Covering,
                                          qint64 most = mostPixelsOfPhoto);

// A file that the user has chosen: upright, as large as it is, and of any kind that Qt reads. Null when that would take minutes.
std::shared_ptr<QImageReader> openOwnPicture(const QString &path);

// What openPicture() has made ready. One with a palette loses it before anybody shrinks it: QImage would force the small
// one into a new palette, black and white at worst.
QImage readPicture(QImageReader &picture);

// One that came inside a message; null when it isn't a picture or isn't tiny.
QImage readTinyPicture(const QByteArray &bytes);

// One that another program has put into the clipboard, as any of the usual kinds; null when it is none.
QImage readCopiedPicture(const QByteArray &bytes);

QSize uprightSize(const QImageReader &picture);

// For what knows no transparency: what shines through becomes white.
QImage onPaper(const QImage &picture);

// As the file's ending says; `quality` -1 is the usual one. Throws, and leaves no file, when it can't be written whole.
void savePicture(const QImage &picture, const QString &path, int quality);

// By the first bytes of a file: "jpeg", "png", "gif", "webp"; null for all that is not shown.
QByteArray pictureFormat(const QByteArray &start);
