/*
 * Moves one row as a small state machine: applyMove() picks the state from the order, and
 * advance() brings it to the present time until it rests. A held row keeps its offset until the
 * quiet time is over, then slides or fades like any other.
 */
#include "row_slide.h"

#include "chat_order.h"
#include "theme/motion.h"

using namespace std::chrono_literals;

void RowSlide::applyMove(int rowsUp, qreal rowHeight, const ChatOrder &order, bool hasLengthChanged)
{
    // What is left of an earlier move counts too: 10 left and 2 rows of 60 give 130, so the row
    // doesn't jump.
    const qreal offset = m_offset + rowsUp * rowHeight;
    if (!order.isQuiet()) {
        begin(offset);
    } else if (!order.holdsRows()) {
        set(State::Resting, 0);
    } else if (hasLengthChanged) {
        m_since = Clock::current().elapsed();
        set(State::Fading, 0, 0);
    } else {
        // This lies ahead, so the time in advance() stays negative until the hold ends.
        m_since = order.quietUntil() + 16ms;
        set(State::Held, offset);
    }
}

void RowSlide::begin(qreal offset)
{
    constexpr qreal longestWay = 600;
    m_since = Clock::current().elapsed();
    m_start = offset;
    if (qFuzzyIsNull(offset) || Motion::isStill() || Motion::ms(400) == 0)
        set(State::Resting, 0);
    else if (std::abs(offset) > longestWay)
        set(State::Fading, 0, 0);
    else
        set(State::Sliding, offset);
}

bool RowSlide::advance()
{
    if (m_state == State::Resting)
        return false;
    const qreal time = (Clock::current().elapsed() - m_since).count();
    if (m_state == State::Held) {
        if (time >= 0)
            begin(m_offset);
        return m_state != State::Resting;
    }
    static const QEasingCurve curve(QEasingCurve::OutQuint);
    // The lower bound of 1 prevents a division by zero if motion is switched off midway. At
    // progress 0.75 a start of 120 leaves 30.
    const qreal progress = curve.valueForProgress(std::min(time / std::max(Motion::ms(400), 1), 1.0));
    if (progress >= 1)
        set(State::Resting, 0);
    else if (m_state == State::Sliding)
        set(State::Sliding, m_start * (1 - progress));
    else
        set(State::Fading, 0, progress);
    return m_state != State::Resting;
}

void RowSlide::set(State state, qreal offset, qreal opacity)
{
    m_state = state;
    m_offset = offset;
    m_opacity = opacity;
}
