#include "quick.h"

#include <private/qqmlcontextdata_p.h>
#include <private/qqmldata_p.h>
#include <private/qquickitem_p.h>
#include <private/qsgrenderloop_p.h>

QAnimationDriver *qt_quick::driverOfWindows()
{
    return QSGRenderLoop::instance()->animationDriver();
}

QList<QQuickItem *> qt_quick::childrenAsPainted(const QQuickItem &item)
{
    return QQuickItemPrivate::get(&item)->paintOrderChildItems();
}

QStringList qt_quick::filesOf(const QQuickItem &item)
{
    QStringList files;
    if (const QQmlData *data = QQmlData::get(&item)) {
        for (const QQmlContextData *context = data->context; context; context = context->linkedContext().data())
            files << context->urlString().section(u'/', -1);
    }
    return files;
}
