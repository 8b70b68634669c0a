/*
 * Loads the photos of one profile when the user id changes, and rebuilds two parallel lists, small
 * tiles and whole addresses, in which the same index means the same photo.
 */
#include "person_photos.h"

#include "config/api_config.h"
#include "providers/session_providers.h"
#include "services/transport/api_service.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

using namespace Qt::StringLiterals;

void PersonPhotos::setUserId(qint64 userId)
{
    if (std::exchange(m_userId, userId) == userId)
        return;
    emit changed();
    inBackground(load());
}

QCoro::Task<> PersonPhotos::load()
{
    const Turn latest = m_loads.next();
    QList<QJsonObject> photos;
    try {
        // For id 0, and after a failure, the list stays empty, so the former person's photos are
        // cleared all the same.
        if (m_userId != 0)
            photos = co_await engineObject<SessionProviders>(qmlEngine(this))->api.getUserPhotos(m_userId);
    } catch (const std::exception &error) {
        qInfo("[Profile] the photos can't be had: %s", error.what());
    }
    // If a later load has begun meanwhile, this older answer mustn't replace what that one brings.
    if (!latest.isCurrent())
        co_return;
    m_tiles.clear();
    m_addresses.clear();
    for (const QJsonObject &photo : std::as_const(photos)) {
        const QString path = photo["path"_L1].toString(), thumbnail = photo["thumbnail"_L1].toString();
        const QString small = thumbnail.isEmpty() ? path : thumbnail;
        m_tiles.append(QVariantMap{{u"url"_s, ApiConfig::mediaAddress(small)}, {u"cacheKey"_s, QString(u"profile_photo_"_s + small)}});
        m_addresses.append(ApiConfig::mediaAddress(path));
    }
    emit loaded();
}
