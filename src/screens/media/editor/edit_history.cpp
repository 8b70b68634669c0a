/*
 * Keeps whole copies of the edit in one list and a place in it, so that a step back or on only
 * moves the place.
 */
#include "edit_history.h"

void EditHistory::add(const PhotoEdit &next)
{
    if (next == current())
        return;
    m_states.resize(++m_place);
    m_states.append(next);
    if (m_states.size() <= m_mostSteps + 1)
        return;
    m_states.removeFirst();
    --m_place;
    // The floor is an index too and moves down with the list.
    m_floor = std::max(0, m_floor - 1);
}

void EditHistory::undo()
{
    if (canUndo())
        --m_place;
}

void EditHistory::redo()
{
    if (canRedo())
        ++m_place;
}

void EditHistory::endTool(bool keepsSteps)
{
    if (!keepsSteps)
        m_place = m_floor;
    m_floor = 0;
}
