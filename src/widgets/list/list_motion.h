#pragma once

#include <QEasingCurve>

#include <functional>

// A movement of an EndlessList under way. `remaining` tells, by seconds, how far the offset still is from its goal.
struct ListMotion
{
    enum class Goal { Anywhere, End, Row };         // the last two are kept in sight while rows change on the way

    std::function<qreal(qreal)> remaining;
    std::function<bool(qreal)> isOver;
    Goal goal = Goal::Anywhere;
    qint64 rowId = 0;

    static ListMotion eased(qreal distance, int duration, const QEasingCurve &curve);
    static ListMotion coasting(qreal distance, qreal timeConstant, qreal start = 0);
};
