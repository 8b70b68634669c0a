#include "recent_pictures.h"

#include "utils/dead_media_urls.h"
#include "utils/unreadable_pictures.h"

#include <QGuiApplication>
#include <QQuickItem>
#include <QQuickWindow>

using namespace std::chrono_literals;

static constexpr milliseconds longestPatience = 10min;

void RecentPictures::keep(QQuickItem *image)
{
    constexpr qsizetype large = mostBytes / 4;              // it would drive out all others
    const SharedPicture::Shown shown = SharedPicture::shownBy(*image);
    const QPair key(shown.source, shown.wantedSize);
    const qsizetype bytes = 4 * qsizetype(shown.size.width()) * shown.size.height();
    if (bytes > large || m_pictures.object(key))
        return;
    SharedPicture held = SharedPicture::heldFrom(*image);
    if (held.isReady())
        m_pictures.insert(key, new SharedPicture(std::move(held)), bytes);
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
    if (item.inherits("QQuickImageBase") && item.property("url") == url)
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
    SharedPicture::forgetUnused();             // nobody holds the old one now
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
