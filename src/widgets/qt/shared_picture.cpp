#include "shared_picture.h"

#include <QQmlEngine>

#include <private/qquickimagebase_p_p.h>
#include <private/qquickpixmapcache_p.h>

static const QQuickImageBasePrivate &partsOf(const QQuickItem &image)
{
    return *static_cast<const QQuickImageBasePrivate *>(QQuickItemPrivate::get(&image));
}

static const QQuickPixmap &pictureOf(const QQuickItem &image)
{
#if QT_VERSION < QT_VERSION_CHECK(6, 8, 0)
    return partsOf(image).pix;
#else
    return *partsOf(image).currentPix;
#endif
}

SharedPicture::Shown SharedPicture::shownBy(const QQuickItem &image)
{
    const QQuickPixmap &picture = pictureOf(image);
    return {picture.url(), picture.requestSize(), {picture.width(), picture.height()}};
}

SharedPicture SharedPicture::heldFrom(const QQuickItem &image)
{
    const QQuickPixmap &picture = pictureOf(image);
    SharedPicture held;
    held.m_picture->load(qmlEngine(&image), picture.url(), picture.requestRegion(), picture.requestSize(),
                         QQuickPixmap::Asynchronous | QQuickPixmap::Cache, partsOf(image).providerOptions);
    return held;
}

SharedPicture SharedPicture::wantedBy(const QQuickItem &image)
{
    const QQuickImageBasePrivate &parts = partsOf(image);
    SharedPicture wanted;
    wanted.m_picture->load(qmlEngine(&image), parts.url, {}, parts.sourcesize * image.window()->effectiveDevicePixelRatio(),
                           QQuickPixmap::Asynchronous | QQuickPixmap::Cache, parts.providerOptions);
    return wanted;
}

void SharedPicture::forgetUnused()
{
    QQuickPixmap::purgeCache();
}

SharedPicture::SharedPicture() : m_picture(std::make_unique<QQuickPixmap>()) {}
SharedPicture::SharedPicture(SharedPicture &&) noexcept = default;
SharedPicture::~SharedPicture() = default;

void SharedPicture::load(QQmlEngine &engine, const QUrl &source, QSize wantedSize)
{
    m_picture->load(&engine, source, {}, wantedSize, QQuickPixmap::Asynchronous);
}

bool SharedPicture::isLoading() const
{
    return m_picture->isLoading();
}

void SharedPicture::onLoaded(QObject &receiver, const char *slot)
{
    m_picture->connectFinished(&receiver, slot);
}

bool SharedPicture::isReady() const
{
    return m_picture->isReady();
}

QImage SharedPicture::image() const
{
    return m_picture->image();
}

void SharedPicture::clear(QObject &receiver)
{
    m_picture->clear(&receiver);
}
