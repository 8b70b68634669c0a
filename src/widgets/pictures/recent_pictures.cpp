#include "recent_pictures.h"

#include "utils/dead_media_urls.h"
#include "utils/unreadable_pictures.h"

#include <QGuiApplication>
#include <QQuickWindow>

#include <private/qquickimagebase_p_p.h>

using namespace std::chrono_literals;

static constexpr milliseconds longestPatience = 10min;

// Of the large ones at most forty are kept: who scrolls through a chat of photos may want the last ones back, not all.
qsizetype RecentPictures::costOf(QSize size)
{
    constexpr qsizetype large = 256 << 10;
    const qsizetype bytes = 4 * qsizetype(size.width()) * size.height();
    return bytes < large ? bytes : std::max(bytes, mostBytes / 40);
}

void RecentPictures::keep(QQuickItem *image)
{
    const auto &shown = *static_cast<QQuickImageBasePrivate *>(QQuickItemPrivate::get(image));
    const QPair key(shown.pix.url(), shown.pix.requestSize());
    if (m_pictures.object(key))
        return;
    // Qt shares a picture for as long as somebody holds it.
    auto held = std::make_unique<QQuickPixmap>();
    held->load(qmlEngine(image), key.first, shown.pix.requestRegion(), key.second,
               QQuickPixmap::Asynchronous | QQuickPixmap::Cache, shown.providerOptions);
    if (held->isReady())
        m_pictures.insert(key, held.release(), costOf({shown.pix.width(), shown.pix.height()}));
}

void RecentPictures::miss(QQuickItem *image)
{
    const QString url = image->property("url").toString();
    if (DeadMediaUrls::shouldSkip(url) || UnreadablePictures::has(url))
        return;                             // the service has it no more, or nothing better
    m_missed.append(image);
    if (!m_asking.isActive())
        m_asking.start(std::exchange(m_patience, std::min(2 * m_patience, longestPatience)), [this] { ask(); });
}

void RecentPictures::askAgain()
{
    m_patience = firstPatience;
    ask();
}

static void collectImages(QQuickItem &item, const QString &url, QList<QQuickItem *> &images)
{
    if (qobject_cast<QQuickImageBase *>(&item) && item.property("url") == url)
        images.append(&item);
    for (QQuickItem *child : item.childItems())
        collectImages(*child, url, images);
}

void RecentPictures::renew(const QString &url)
{
    QList<QQuickItem *> images;
    for (QWindow *window : QGuiApplication::allWindows()) {
        if (const auto *scene = qobject_cast<QQuickWindow *>(window))
            collectImages(*scene->contentItem(), url, images);
    }
    for (QQuickItem *image : std::as_const(images))
        image->setProperty("isPaused", true);
    m_pictures.clear();
    QQuickPixmap::purgeCache();             // nobody holds the old one now
    for (QQuickItem *image : std::as_const(images))
        image->setProperty("isPaused", false);
}

void RecentPictures::ask()
{
    m_asking.stop();
    const auto missed = std::exchange(m_missed, {});
    for (const bool isPaused : {true, false}) {         // all before the first: Qt shares a failure while somebody holds it
        for (const QPointer<QQuickItem> &image : missed) {
            if (image)
                image->setProperty("isPaused", isPaused);
        }
    }
}
