#pragma once

#include "utils/clock.h"

class ChatOrder;

// How one row travels when the order changes: it slides from where it is seen to its new place, or appears there when
// the way is long.
class RowSlide
{
public:
    // `rowHeight` is the distance between two rows.
    void applyMove(int rowsUp, qreal rowHeight, const ChatOrder &order, bool hasLengthChanged);
    bool advance();                                     // to the present; false when the row is at rest

    qreal offset() const { return m_offset; }           // from its new place
    qreal opacity() const { return m_opacity; }

private:
    enum class State { Resting, Held, Sliding, Fading };

    void begin(qreal offset);
    void set(State state, qreal offset, qreal opacity = 1);

    State m_state = State::Resting;
    qreal m_offset = 0;
    qreal m_opacity = 1;
    qreal m_start = 0;                                  // the offset at the beginning of the slide
    milliseconds m_since{0};                            // when the movement began, or the hold ends
};
