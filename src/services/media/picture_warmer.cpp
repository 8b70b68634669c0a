#include "picture_warmer.h"

#include "media_file_cache.h"
#include "platform/picture_file.h"
#include "utils/background.h"
#include "utils/dead_media_urls.h"
#include "utils/unreadable_pictures.h"

#include <QCache>
#include <QMutex>

using namespace std::chrono_literals;

namespace {

struct Warmed
{
    QImage picture;                         // null before it is read, and once somebody has it
    bool isWanted;                          // false: a screen shows it already
};

constexpr qsizetype mostBytes = 64 << 20;
constexpr qsizetype leastCost = mostBytes / 200;

QMutex s_lock;
QCache<QString, Warmed> s_warmed(mostBytes);

void keep(const QString &address, const Warmed &warmed)
{
    s_warmed.insert(address, new Warmed(warmed), std::max(leastCost, warmed.picture.sizeInBytes()));
}

bool begin(const QString &address)
{
    const QMutexLocker lock(&s_lock);
    if (s_warmed.contains(address))
        return false;
    keep(address, {{}, true});
    return true;
}

// Who hasn't looked at them by now may never do so.
void forgetAll()
{
    const QMutexLocker lock(&s_lock);
    s_warmed.clear();
}

bool isWanted(const QString &address)
{
    const QMutexLocker lock(&s_lock);
    const Warmed *warmed = s_warmed.object(address);
    return warmed && warmed->isWanted;
}

void readWanted(const QString &address, const QString &path, int width)
{
    constexpr int longest = 4;              // times its width: all that is ever seen of one
    if (!isWanted(address))
        return;
    const auto reader = openPicture(path, {width, width * longest}, PictureFit::Within);
    const QImage picture = reader ? reader->read() : QImage();
    const QMutexLocker lock(&s_lock);
    const Warmed *warmed = s_warmed.object(address);
    if (warmed && warmed->isWanted)
        keep(address, {picture, true});
}

} // namespace

bool PictureWarmer::warm(const QString &address, const QString &key, int width)
{
    if (DeadMediaUrls::shouldSkip(address) || UnreadablePictures::has(address))
        return false;
    if (!m_forgetting.isActive())
        m_forgetting.start(10min, forgetAll);
    if (begin(address))
        inBackground(read(address, key, width));
    return true;
}

QCoro::Task<> PictureWarmer::read(QString address, QString key, int width)
{
    const Turn life = m_life.current();
    const MediaRequest request{.url = address, .key = key, .isForView = true};
    QString path;
    try {
        path = co_await m_cache.getFile(request);
    } catch (const std::exception &) {
        const QMutexLocker lock(&s_lock);
        s_warmed.remove(address);           // whoever shows it will ask again
        co_return;
    }
    if (!life.isCurrent())
        co_return;
    const auto job = [=] { readWanted(address, path, width); };
    co_await m_reader.run(job);
}

QImage PictureWarmer::take(const QString &address, QSize place)
{
    if (place.isEmpty())
        return {};
    QImage picture;
    {
        const QMutexLocker lock(&s_lock);
        const Warmed *warmed = s_warmed.object(address);
        if (!warmed)
            return {};
        picture = warmed->picture;
        keep(address, {{}, false});
    }
    const QSize size = picture.size().scaled(place, Qt::KeepAspectRatioByExpanding);
    if (picture.isNull() || size.width() > picture.width())
        return {};
    return picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}
