#include "scene.h"

#include <private/qabstractanimation_p.h>
#include <private/qquickdeliveryagent_p_p.h>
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

QQuickItem *scene::targetOf(const QPointerEvent &press, const QPointF &point, const QQuickWindow &window)
{
    QQuickItem *root = window.contentItem();
    const QQuickDeliveryAgentPrivate &agent = *QQuickItemPrivate::get(root)->deliveryAgentPrivate();
    return agent.pointerTargets(root, &press, {0, QEventPoint::Pressed, point, {}}, true, false).value(0);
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
