/*
 * Settles on a ratio for a picture, in this order: the known one, the one in the cache, the
 * fallback. If the cache has none, resolve() has the shape learnt, and hear() takes it over once
 * the cache reports a change.
 */
#include "picture_shape.h"

#include "database/media_dims_cache.h"
#include "providers/media/media_shapes.h"
#include "providers/session_providers.h"
#include "widgets/engine/engine_object.h"

void PictureShape::componentComplete()
{
    // Connected only now, so that the first values from QML lead to one resolve() and not to one
    // each.
    connect(this, &PictureShape::asked, this, &PictureShape::resolve);
    connect(&engineObject<SessionProviders>(qmlEngine(this))->mediaDims, &MediaDimsCache::changed, this, &PictureShape::hear);
    resolve();
}

void PictureShape::resolve()
{
    if (m_knownRatio > 0) {
        set(m_knownRatio);
        return;
    }
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    const std::optional<double> seen = providers.mediaDims.get(m_url);
    set(seen.value_or(m_fallbackRatio));
    if (!seen && !m_url.isEmpty())
        providers.mediaShapes.learn(m_url, {.url = m_url, .key = m_url, .isForView = true});
}

void PictureShape::hear()
{
    // The signal may be about another picture. If this one is still unknown, its ratio stays as it
    // is.
    if (m_knownRatio <= 0)
        set(engineObject<SessionProviders>(qmlEngine(this))->mediaDims.peek(m_url).value_or(m_ratio));
}

void PictureShape::set(qreal ratio)
{
    if (std::exchange(m_ratio, ratio) != ratio)
        emit ratioChanged();
}
