#include "list_motion.h"

#include <cmath>

ListMotion ListMotion::eased(qreal distance, int duration, const QEasingCurve &curve)
{
    const qreal length = duration / 1000.0;
    const auto isOver = [length](qreal time) { return time >= length; };
    return {[=](qreal time) { return isOver(time) ? 0 : distance * (1 - curve.valueForProgress(time / length)); }, isOver};
}

ListMotion ListMotion::coasting(qreal distance, qreal timeConstant, qreal start)
{
    constexpr qreal stillness = 0.5;
    const auto remaining = [=](qreal time) { return distance * std::exp((start - time) / timeConstant); };
    return {remaining, [=](qreal time) { return std::abs(remaining(time)) < stillness; }};
}
