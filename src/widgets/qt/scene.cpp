#include "scene.h"

#include <private/qabstractanimation_p.h>
#include <private/qquickitem_p.h>
#include <private/qsgcontext_p.h>

bool scene::isWanted(const QQuickItem &item)
{
    return QQuickItemPrivate::get(&item)->explicitVisible;
}

void scene::putIntoPicture(QQuickItem &item)
{
    QQuickItemPrivate::get(&item)->setCulled(false);
}

QSGTexture *scene::textureOf(const QQuickTextureFactory *picture, const QQuickItem &item)
{
    QSGRenderContext *context = QQuickItemPrivate::get(&item)->sceneGraphRenderContext();
    return context->textureForFactory(const_cast<QQuickTextureFactory *>(picture), item.window());
}

int scene::runningAnimations()
{
    return QUnifiedTimer::instance()->runningAnimationCount();
}
