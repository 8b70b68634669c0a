#pragma once

#include "kit/qt/quick.h"

#include <QQuickItem>
#include <QQuickWindow>
#include <QRegularExpression>

// Something in a window that takes a click where it can be seen.
struct Control
{
    QString name;                                           // "bubble700012 in messages"
    QPointF place;

    QString kind() const                                    // the same for every row of a list
    {
        static const QRegularExpression number("\\d+");
        return QString(name).replace(number, "#");
    }
};

// Whatever names the item: its own objectName with its icon or text, and in what it lies.
inline QString nameOf(const QQuickItem &item)
{
    QString label;
    QStringList names;
    for (const QQuickItem *part = &item; part && names.size() < 2; part = part->parentItem()) {
        for (const char *property : {"icon", "text", "title"}) {
            if (names.isEmpty() && label.isEmpty() && part->property(property).typeId() == QMetaType::QString)
                label = part->property(property).toString().left(24);
        }
        if (!part->objectName().isEmpty())
            names << part->objectName();
    }
    if (names.isEmpty())
        return {};
    const QString own = label.isEmpty() ? names[0] : names[0] + " \"" + label + '"';
    return names.size() < 2 ? own : own + " in " + names[1];
}

// In the order in which they are painted.
inline QList<Control> controlsOf(const QQuickWindow &window)
{
    struct Area
    {
        QQuickItem *item;
        QRectF place;
    };
    QList<Area> areas;
    const std::function<void(QQuickItem *, QRectF)> look = [&](QQuickItem *item, QRectF sight) {
        if (!item->isVisible())
            return;
        const QRectF place = item->mapRectToScene(QRectF(0, 0, item->width(), item->height()));
        if (item->clip())
            sight &= place;
        if (item->isEnabled() && item->acceptedMouseButtons() && !(place & sight).isEmpty())
            areas.append({item, place & sight});
        for (QQuickItem *child : qt_quick::childrenAsPainted(*item))
            look(child, sight);
    };
    look(window.contentItem(), QRectF(QPointF(), QSizeF(window.size())));

    QList<Control> controls;
    for (auto area = areas.cbegin(); area != areas.cend(); ++area) {
        if (area->item->inherits("QQuickFlickable"))
            continue;
        const QPointF sizes(area->place.width(), area->place.height());
        for (const QPointF &share : {QPointF(0.5, 0.5), QPointF(0.2, 0.5), QPointF(0.8, 0.5), QPointF(0.3, 0.2), QPointF(0.7, 0.8)}) {
            const QPointF place = area->place.topLeft() + QPointF(share.x() * sizes.x(), share.y() * sizes.y());
            if (std::any_of(area + 1, areas.cend(), [&](const Area &above) { return above.place.contains(place); }))
                continue;
            if (const QString name = nameOf(*area->item); !name.isEmpty())
                controls.append({name, place});
            break;
        }
    }
    return controls;
}

// The files of QML that make what can be seen of the item.
inline QSet<QString> filesOf(const QQuickItem &item)
{
    QSet<QString> files;
    if (!item.isVisible())
        return files;
    for (const QString &file : qt_quick::filesOf(item))
        files << file;
    for (const QQuickItem *child : item.childItems())
        files += filesOf(*child);
    return files;
}
