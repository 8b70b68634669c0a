#include "recent_pictures.h"

#include <private/qquickimagebase_p_p.h>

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
        m_pictures.insert(key, held.release(), 4 * qsizetype(shown.pix.width()) * shown.pix.height());
}
