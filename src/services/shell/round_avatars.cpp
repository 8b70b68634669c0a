#include "round_avatars.h"

#include "platform/picture_file.h"
#include "utils/worker.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QImage>

using namespace Qt::StringLiterals;

namespace {

// Its middle, as a circle; null when it can't be read: then nobody else is to try.
QString cut(const QString &path, const QString &target)
{
    constexpr int side = 128;
    const auto reader = openPicture(path, {side, side}, PictureFit::Covering, mostPixelsOfMany);
    const QImage read = reader ? reader->read() : QImage();
    if (read.isNull())
        return {};
    const int least = std::min(read.width(), read.height());
    const QRect middle((read.width() - least) / 2, (read.height() - least) / 2, least, least);
    QImage circle = read.copy(middle).scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            if ((x - 64) * (x - 64) + (y - 64) * (y - 64) > 4096)
                circle.setPixel(x, y, 0);
        }
    }
    savePicture(circle, target, -1);
    return target;
}

QCoro::Task<> cutApart(Deferred<QString> result, QString path, QString target)
{
    Worker own;
    const auto job = [=] { return cut(path, target); };
    try {
        result.resolve(co_await own.run(job));
    } catch (const std::exception &error) {
        qWarning("🔔 An avatar can't be kept for notifications: %s", error.what());
        result.resolve(QString());
    }
}

} // namespace

QCoro::Task<QString> RoundAvatars::of(QString path)
{
    const QString picture = path + QString::number(QFileInfo(path).lastModified().toMSecsSinceEpoch());     // another may come to lie there
    const QString name = QString::fromLatin1(QCryptographicHash::hash(picture.toUtf8(), QCryptographicHash::Sha1).toHex().left(16));
    const QString target = QDir(m_folder).filePath(u"notif_circle_%1.png"_s.arg(name));
    auto known = m_cut.find(target);
    if (known == m_cut.end() || (known->isReady() && !QFile::exists(known->get()))) {
        known = m_cut.insert(target, {});
        cutApart(*known, path, target);
    }
    return known->task();
}
