#pragma once

#include "pen_shape.h"

#include <QQuickPaintedItem>

// A shape that the pen draws, as small as an icon.
class PenSign : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(PenShape::Shape shape MEMBER m_shape NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    explicit PenSign(QQuickItem *parent = nullptr);

    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    PenShape::Shape m_shape = PenShape::Line;
    QColor m_color;
};
