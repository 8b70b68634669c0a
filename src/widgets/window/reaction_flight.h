#pragma once

#include "theme/motion.h"
#include "widgets/engine/engine_object.h"

#include <QPointF>
#include <QRectF>

// Emoji fly from where they were chosen to the message that gets them, over everything in the window. A window without
// an EffectLayer shows none.
class ReactionFlight : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(int duration READ duration CONSTANT)         // ms, from show() to the arrival

public:
    explicit ReactionFlight(QObject *parent) : QObject(parent) {}
    static ReactionFlight *create(QQmlEngine *engine, QJSEngine *) { return engineObject<ReactionFlight>(engine); }

    // From the middle of a rectangle to a point, both of the window. It doesn't wait for the arrival.
    Q_INVOKABLE void show(const QString &emoji, const QRectF &from, const QPointF &to) { emit begun(emoji, from.center(), to); }
    static int duration() { return Motion::ms(380); }

signals:
    void begun(const QString &emoji, const QPointF &from, const QPointF &to);
};
