#pragma once

#include <QQuickPaintedItem>

// The glow behind the small game controller: the same sign, larger and blurred. A picture, where a live blur would cost
// a layer in every row of the chat list.
class JoyGlow : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal size MEMBER m_size NOTIFY changed)     // of the sign in front
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    explicit JoyGlow(QQuickItem *parent = nullptr);

    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    qreal m_size = 0;
    QColor m_color;
};
