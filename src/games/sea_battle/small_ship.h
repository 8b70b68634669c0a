/*
 * A painted item for QML: setting a new length or colour emits changed, on which it takes its new
 * size and repaints.
 */
#pragma once

#include <QQuickPaintedItem>

// A ship as a sign beside words.
class SmallShip : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int length MEMBER m_length NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    explicit SmallShip(QQuickItem *parent = nullptr);

    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    int m_length = 0;
    QColor m_color;
};
