#pragma once

#include <QEasingCurve>
#include <QQmlEngine>

// How something comes and how it goes. Each curve runs from 0 to 1 over its own duration in ms.
struct MotionStyle
{
    Q_GADGET
    QML_VALUE_TYPE(motionStyle)
    Q_PROPERTY(QEasingCurve curve MEMBER curve CONSTANT)
    Q_PROPERTY(int duration MEMBER duration CONSTANT)
    Q_PROPERTY(QEasingCurve reverseCurve MEMBER reverseCurve CONSTANT)
    Q_PROPERTY(int reverseDuration MEMBER reverseDuration CONSTANT)

public:
    QEasingCurve curve;
    int duration = 0;
    QEasingCurve reverseCurve;
    int reverseDuration = 0;
};
