#pragma once

#include "picture_reader.h"
#include "utils/picture_format.h"

#include <memory>

// Pictures that others have sent, or that the user has from anywhere. They may be made to harm: all of them are opened here.

using decoder::mostPixelsOfMany;
using decoder::mostPixelsOfPhoto;

enum class PictureFit {
    Covering,                               // fills its place; what juts out of it far is not even read
    Within                                  // is seen as a whole
};

// Ready to read(): upright, and no larger than the place in which it is drawn, in pixels of the screen (an empty one =
// as large as it is). An animation gives its next frame with each further call. Null when the first bytes are not those
// of a JPEG, PNG, GIF, WebP or the icon of a site, or when it has too many pixels: more than `most`, and more
// than 256 million where they needn't all be unpacked. Never on the window's thread: reading takes its time.
std::shared_ptr<PictureReader> openPicture(const QString &path, QSize place = {}, PictureFit fit = PictureFit::Covering,
                                           qint64 most = mostPixelsOfPhoto);

// The same, as large as it is, for what isn't only shown.
std::shared_ptr<PictureReader> openPictureToSave(const QString &path);

// The same for who goes through all frames, and asks how many there are.
std::shared_ptr<PictureReader> openMovingPicture(const QString &path, QSize place, PictureFit fit);

// A file that the user has chosen: upright, as large as it is. A BMP or HEIC serves as well, and is read in this process. Null for all
// else: somebody may have sent it under a name that lies, and other kinds can refer to further files.
std::shared_ptr<PictureReader> openOwnPicture(const QString &path);

// One that came inside a message; null when it isn't a picture or isn't tiny.
QImage readTinyPicture(const QByteArray &bytes);

// One that another program has put into the clipboard, as any of the usual kinds; null when it is none.
QImage readCopiedPicture(const QByteArray &bytes);

QSize uprightSize(const PictureReader &picture);

// For what knows no transparency: what shines through becomes white.
QImage onPaper(const QImage &picture);

// As the file's ending says; `quality` -1 is the usual one. Throws, and leaves no file, when it can't be written whole.
void savePicture(const QImage &picture, const QString &path, int quality);
