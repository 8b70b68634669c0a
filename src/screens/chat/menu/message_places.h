#pragma once

#include <QQmlEngine>
#include <QRectF>

// A bubble that is held out of its conversation, with the emoji to react with above it and its menu below.
struct LiftedPlaces
{
    Q_GADGET
    QML_VALUE_TYPE(liftedPlaces)
    Q_PROPERTY(QRectF bubble MEMBER bubble CONSTANT)
    Q_PROPERTY(QRectF menu MEMBER menu CONSTANT)
    Q_PROPERTY(qreal reactions MEMBER reactions CONSTANT)

public:
    QRectF bubble;
    QRectF menu;
    qreal reactions = 0;                    // their top
};

// Where that which belongs to a message lies in the window.
class MessagePlaces : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // The top-left corner of a menu that was asked for at the pointer.
    Q_INVOKABLE static QPointF menu(const QSizeF &window, const QPointF &pointer, int rows);
    // That of the emoji to react with, asked for at the pointer: above it, or below where that is too high.
    Q_INVOKABLE static QPointF emojiPicker(const QSizeF &window, const QSizeF &card, const QPointF &pointer);
    // How a bubble lies that is drawn at `scale` while it is pressed, once it is let go.
    Q_INVOKABLE static QRectF unpressed(const QRectF &bubble, qreal scale, bool isMine);
    // `bubble`: as it lies in the conversation; `menu`: the size of all `items`. What is too large is shown smaller.
    Q_INVOKABLE static LiftedPlaces lifted(const QSizeF &window, const QRectF &bubble, bool isMine, const QSizeF &menu,
                                           const QVariantList &items);
    // Where an emoji lands that flies to a bubble: on its first reaction.
    Q_INVOKABLE static QPointF reactionLanding(const QRectF &bubble) { return bubble.bottomLeft() + QPointF(32, -25); }
    // That of the question whether a message is to be deleted: beside its bubble, or in the middle without one.
    Q_INVOKABLE static QPointF deletion(const QSizeF &window, const QSizeF &card, const QRectF &bubble, bool isMine);
};
