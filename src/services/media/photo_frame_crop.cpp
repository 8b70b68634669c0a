#include "photo_frame_crop.h"

#include "platform/picture_file.h"
#include "utils/whole_file.h"

#include <QImageWriter>
#include <QRegularExpression>
#include <QtConcurrent>

#include <qcorofuture.h>

#include <cmath>

std::optional<QRect> photoFrame(const QSize &photo, double aspect)
{
    constexpr double nearly = 0.03;
    const double ratio = double(photo.width()) / photo.height();
    if (std::abs(ratio - aspect) / aspect < nearly)
        return std::nullopt;
    const QSize frame = ratio > aspect ? QSize(int(std::lround(photo.height() * aspect)), photo.height())
                                       : QSize(photo.width(), int(std::lround(photo.width() / aspect)));
    return QRect(QPoint((photo.width() - frame.width()) / 2, (photo.height() - frame.height()) / 2), frame);
}

static QString crop(const QString &path, double aspect)
{
    static const QRegularExpression ending(QStringLiteral("\\.\\w+$"));
    const auto reader = openOwnPicture(path);
    const QImage photo = reader ? reader->read() : QImage();
    const std::optional<QRect> frame = photo.isNull() ? std::nullopt : photoFrame(photo.size(), aspect);
    if (!frame || frame->isEmpty())
        return path;
    const QString target = QString(path).replace(ending, QStringLiteral("_frame.jpg"));
    WholeFile file(target);                             // it may be the photo itself
    QImageWriter writer(&file, "jpeg");
    writer.setQuality(92);
    const bool isWritten = file.open(QIODevice::WriteOnly) && writer.write(photo.copy(*frame)) && file.finish();
    return isWritten ? target : path;
}

QCoro::Task<QString> cropPhotoToAspect(QString path, double aspect)
{
    const QFuture<QString> cropped = QtConcurrent::run([path, aspect] { return crop(path, aspect); });
    co_return co_await cropped;
}
