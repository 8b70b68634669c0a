/*
 * Fills a triangle from the item's whole top edge to the middle of its bottom edge, so the item's
 * size alone sets its shape.
 */
#pragma once

#include <QPainter>
#include <QQuickPaintedItem>

// A white triangle that points down.
class TurnArrowPainter : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT

public:
    using QQuickPaintedItem::QQuickPaintedItem;

    void paint(QPainter *painter) override
    {
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(Qt::white);
        painter->drawPolygon(QPolygonF{{0, 0}, {width(), 0}, {width() / 2, height()}});
    }
};
