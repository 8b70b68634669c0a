#include "endless_list.h"

#include <QQuickWindow>

#include <cmath>

namespace {
constexpr qreal nearEnd = 50;
constexpr qreal farAway = 4000;                 // beyond, letters lose fractions of a pixel on the way to the screen
}

void EndlessList::updatePolish()
{
    if (!isComponentComplete() || !m_model || !m_delegate || width() <= 0 || height() <= 0)
        return;
    if (std::abs(m_line) > farAway) {
        const qreal way = std::round(m_line);
        m_strip.moveBy(-way);
        m_line -= way;
    }

    const int armed = m_glide.takePending();
    const int firstNew = m_strip.count() - armed;
    const bool wasResized = m_lastHeight >= 0 && std::abs(height() - m_lastHeight) >= 0.5;
    const bool canGlide = armed > 0 && armed <= GlideInsertController::mostRows && firstNew > 0 && !wasResized;
    m_lastHeight = height();
    if (canGlide)
        emit takingIn();
    const qreal lowered = canGlide ? bottomLine() - m_lastBottomLine : 0;
    m_lastBottomLine = bottomLine();
    if (m_shownRow)
        placeShownRow();
    else if (!holdGrowingRow() && m_followsEnd && m_offset < nearEnd)
        m_strip.hold({canGlide ? firstNew : m_strip.count(), m_strip.end()});
    m_line += lowered;                          // what is there stays where it is on the screen

    layOut(canGlide ? firstNew : m_strip.count());
    if (armed > 0) {
        const RowDelegate *oldest = canGlide ? m_strip.delegateAt(firstNew) : nullptr;
        const qreal added = oldest ? m_strip.end() - oldest->y() : 0;
        if (added > 0.001)
            m_glide.onCorrectionApplied(added - lowered);
        else
            m_glide.onSkippedInLayout();
    }
    show();
}

void EndlessList::placeShownRow()
{
    const ShownRow shown = *std::exchange(m_shownRow, {});
    const int row = m_strip.rowOf(shown.id);
    if (row < 0 || !m_strip.build(row, true))
        return;
    m_strip.hold({row, 0});
    m_line = middleOf(*m_strip.delegateAt(row)) + shown.aboveLine;
}

bool EndlessList::holdGrowingRow()
{
    const int row = m_growingRow ? m_strip.rowOf(m_growingRow->id) : -1;
    if (row < 0 || !m_strip.build(row, true))               // the strip learns its new height
        return false;
    const RowDelegate &delegate = *m_strip.delegateAt(row);
    m_strip.hold({row, delegate.y()});
    if (delegate.height() != m_growingRow->height)
        m_growingRow.reset();
    return true;
}

void EndlessList::layOut(int neededFrom)
{
    constexpr int passes = 5;                   // rows that are built at the bounds may move them
    bool isAtBound = false;
    for (int pass = 0; pass < passes; ++pass) {
        const qreal top = m_line - bottomLine();
        m_strip.place({top, top + height()}, neededFrom);
        if (!keepInBounds(neededFrom < m_strip.count()))
            break;
        isAtBound = true;
    }
    m_offset = m_strip.end() - m_line;
    m_strip.holdLast({m_line - bottomLine(), m_line});
    if (isAtBound && m_motion && m_motion->goal == ListMotion::Goal::Anywhere)
        stop();
}

// Answers whether the list had to be moved. A glide may begin beyond the bounds: of a list that is shorter than
// its room, or when the bottom line went further than the new rows reach.
bool EndlessList::keepInBounds(bool isTakingIn)
{
    const bool isGliding = isTakingIn || m_glide.isGliding();
    const bool goesHome = isGliding || (m_motion && m_motion->goal == ListMotion::Goal::End);
    qreal line = m_line;
    if (m_strip.reachesStart() && !goesHome)
        line = std::max(line, m_strip.start() - m_topInset + bottomLine());
    if (m_strip.reachesEnd() && !isGliding)
        line = std::min(line, m_strip.end());
    return std::exchange(m_line, line) != line;
}

void EndlessList::show()
{
    const qreal ratio = window() ? window()->effectiveDevicePixelRatio() : 1;
    m_content.setY(std::round((bottomLine() - m_line) * ratio) / ratio);
    const std::pair state(m_offset, maximumOffset());
    if (std::exchange(m_announced, state) != state)
        emit offsetChanged();
    if (std::exchange(m_hasScrolled, false))
        emit scrolled();
}
