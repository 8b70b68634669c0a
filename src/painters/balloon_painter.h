#pragma once

#include <QColor>
#include <QQuickPaintedItem>

// A glowing balloon on its string. It fills the middle half of the item, both ways: the rest is for the glow.
class BalloonPainter : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
    Q_PROPERTY(QColor stringColor MEMBER m_stringColor NOTIFY changed)

public:
    explicit BalloonPainter(QQuickItem *parent = nullptr);

    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    QColor m_color;
    QColor m_stringColor;
};
