#include "motion.h"

#include <QMetaProperty>
#include <QPointF>

#include <cmath>

namespace {
qreal stretch = 1;
thread_local QList<Motion *> singletons;        // one for each engine
bool isStillWanted = false;

// Stays at 0 until `start`, then goes straight to 1.
QEasingCurve lateLine(qreal start)
{
    QEasingCurve curve(QEasingCurve::BezierSpline);
    curve.addCubicBezierSegment({start / 3, 0}, {start * 2 / 3, 0}, {start, 0});
    curve.addCubicBezierSegment({start + (1 - start) / 3, 1.0 / 3}, {start + (1 - start) * 2 / 3, 2.0 / 3}, {1, 1});
    return curve;
}

// A weight of 5 on a spring of strength 900, damped by 104, after this part of 0.7 s.
qreal springPlace(qreal progress)
{
    if (progress >= 1)
        return 1;
    const qreal time = 0.7 * progress, decay = 104.0 / (2 * 5), frequency = std::sqrt(900.0 / 5 - decay * decay);
    return 1 - std::exp(-decay * time) * (std::cos(frequency * time) + decay / frequency * std::sin(frequency * time));
}

MotionStyle style(const QEasingCurve &curve, int duration, const QEasingCurve &reverseCurve, int reverseDuration)
{
    return {curve, Motion::ms(duration), reverseCurve, Motion::ms(reverseDuration)};
}
}

Motion::Motion()
{
    singletons.append(this);
}

Motion::~Motion()
{
    singletons.removeOne(this);
}

MotionStyle Motion::menuStyle()
{
    return style(QEasingCurve::OutQuint, 220, lateLine(0.4), 150);
}

MotionStyle Motion::viewerStyle()
{
    return style(QEasingCurve::Linear, 300, QEasingCurve::Linear, 300);
}

MotionStyle Motion::galleryStyle()
{
    return style(QEasingCurve::Linear, 200, QEasingCurve::Linear, 180);
}

MotionStyle Motion::popoverStyle()
{
    return style(QEasingCurve::Linear, 260, QEasingCurve::Linear, 260);
}

MotionStyle Motion::focusMenuStyle()
{
    return style(QEasingCurve::OutQuint, 280, QEasingCurve::InQuint, 280);
}

MotionStyle Motion::pointerMenuStyle()
{
    return style(QEasingCurve::Linear, 100, QEasingCurve::Linear, 0);
}

MotionStyle Motion::liftedMenuStyle()
{
    return style(QEasingCurve::Linear, 0, easeOut(), 380);
}

MotionStyle Motion::sheetStyle()
{
    const QEasingCurve decelerate = bezier({0, 0}, {0.2, 1});
    return style(decelerate, 300, decelerate, 200);
}

MotionStyle Motion::pageStyle()
{
    const QEasingCurve settle = bezier({0.35, 0.91}, {0.33, 0.97});
    return style(settle, 500, settle, 400);
}

MotionStyle Motion::toastStyle()
{
    return style(QEasingCurve::OutQuint, 260, easeOut(), 180);
}

MotionStyle Motion::glideStyle()
{
    static const QEasingCurve glide = bezier({0.1992, 0.0106}, {0.2792, 0.9103});
    return style(glide, 300, glide, 300);
}

MotionStyle Motion::zoomStyle()
{
    return style(QEasingCurve::Linear, 250, QEasingCurve::Linear, 250);
}

QEasingCurve Motion::easeOut()
{
    return bezier({0, 0}, {0.58, 1});
}

QEasingCurve Motion::spring()
{
    QEasingCurve curve;
    curve.setCustomType(springPlace);
    return curve;
}

QEasingCurve Motion::bezier(QPointF first, QPointF second)
{
    QEasingCurve curve(QEasingCurve::BezierSpline);
    curve.addCubicBezierSegment(first, second, {1, 1});
    return curve;
}

int Motion::ms(int duration)
{
    static const QMetaProperty speed = staticMetaObject.property(staticMetaObject.indexOfProperty("slowness"));
    for (Motion *motion : std::as_const(singletons)) {
        if (const QQmlEngine *engine = qmlEngine(motion))
            engine->captureProperty(motion, speed);     // the binding that asks depends on it
    }
    return qRound(duration * stretch);
}

qreal Motion::slowness()
{
    return stretch;
}

void Motion::setSlowness(qreal factor)
{
    if (std::exchange(stretch, factor) == factor)
        return;
    for (Motion *motion : std::as_const(singletons))
        emit motion->slownessChanged();
}

bool Motion::isStill()
{
    return isStillWanted;
}

void Motion::setStill(bool isStill)
{
    isStillWanted = isStill;
}
