#pragma once

#include "models/live_location.h"

#include <QtQml/qqmlregistration.h>

// A row of the card at the map's foot.
struct MapRow
{
    Q_GADGET
    QML_VALUE_TYPE(mapRow)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString icon MEMBER icon CONSTANT)
    Q_PROPERTY(QString color MEMBER color CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString subtitle MEMBER subtitle CONSTANT)
    Q_PROPERTY(QString remaining MEMBER remaining CONSTANT)

public:
    QString name;                                           // of what a click does
    QString icon;
    QString color;                                          // its name in the theme
    QString title;
    QString subtitle;
    QString remaining;                                      // none: no counter

    static QList<MapRow> whileAdjusting();
    static QList<MapRow> ofOwn(const LiveLocation &own);
    static QList<MapRow> ofShown(const LiveLocation &shown, const QString &sharer);

    bool operator==(const MapRow &) const = default;
};
