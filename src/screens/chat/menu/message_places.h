#pragma once

#include <QQmlEngine>
#include <QRectF>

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
    // Where an emoji lands that flies to a bubble: on its first reaction.
    Q_INVOKABLE static QPointF reactionLanding(const QRectF &bubble) { return bubble.bottomLeft() + QPointF(32, -25); }
    // That of the question whether a message is to be deleted: beside its bubble, or in the middle without one.
    Q_INVOKABLE static QPointF deletion(const QSizeF &window, const QSizeF &card, const QRectF &bubble, bool isMine);
};
