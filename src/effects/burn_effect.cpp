#include "burn_effect.h"

#include "theme/motion.h"
#include "theme/theme.h"

#include <QQuickWindow>
#include <QSGRendererInterface>

#include <cmath>

milliseconds BurnEffect::durationFor(qreal height)
{
    return milliseconds(std::clamp(std::llround(1.4 * height + 950), 1000LL, 2200LL));
}

std::optional<milliseconds> BurnEffect::disintegrate(QQuickItem &item)
{
    const bool hasShaders = window() && window()->rendererInterface()->graphicsApi() != QSGRendererInterface::Software;
    if (!m_fire || !hasShaders || item.size().isEmpty() || Motion::isStill() || engineObject<Theme>(qmlEngine(this))->isLite())
        return {};
    const milliseconds duration(Motion::ms(int(durationFor(item.height()).count())));
    const QPointF corner = item.mapToItem(this, QPointF());
    const QVariantMap properties{{QStringLiteral("source"), QVariant::fromValue(&item)}, {QStringLiteral("duration"), int(duration.count())},
                                 {QStringLiteral("x"), corner.x()}, {QStringLiteral("y"), corner.y()},
                                 {QStringLiteral("width"), item.width()}, {QStringLiteral("height"), item.height()}};
    auto *fire = qobject_cast<QQuickItem *>(m_fire->createWithInitialProperties(properties, m_fire->creationContext()));
    if (!fire) {
        qWarning().noquote() << m_fire->errorString();
        return {};
    }
    connect(fire, SIGNAL(burnt()), fire, SLOT(deleteLater()));
    fire->setParent(this);
    fire->setParentItem(this);
    return duration;
}
