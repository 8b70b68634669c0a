#pragma once

#include "models/games/erudit_tile.h"

#include <QObject>
#include <QRectF>

#include <optional>

// Where the board lies in the area that is left for it.
struct EruditLayout
{
    Q_GADGET
    Q_PROPERTY(qreal cell MEMBER cell)
    Q_PROPERTY(QPointF origin MEMBER origin)
    Q_PROPERTY(int count MEMBER count)

public:
    qreal cell = 0;
    QPointF origin;
    int count = 0;                              // cells a side

    static EruditLayout fitting(QSizeF area, int count);    // in the middle, at the bottom

    std::optional<EruditCell> cellFor(QPointF point) const;
    QList<EruditCell> neighbors(QPointF point) const;       // within a tile's reach, also from beyond the edge; the nearest first
    QRectF cellRect(EruditCell place) const;                // as it is painted
    Q_INVOKABLE QRectF tileRect(int row, int column) const; // of a tile that lies loose on it

    bool operator==(const EruditLayout &) const = default;

private:
    EruditCell anyCellFor(QPointF point) const;
    bool contains(EruditCell place) const { return place.r >= 0 && place.c >= 0 && place.r < count && place.c < count; }
    QPointF centreOf(EruditCell place) const { return origin + QPointF(place.c + 0.5, place.r + 0.5) * cell; }
    QRectF squareIn(EruditCell place, qreal side) const;
};
