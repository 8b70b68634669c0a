#include "moving_places.h"

#include <algorithm>

namespace {

MovingPlaces::View *firstThat(const QList<MovingPlaces::View *> &views, bool isYieldable)
{
    const auto found = std::find_if(views.begin(), views.end(), [=](const auto *view) { return view->isYieldable() == isYieldable; });
    return found == views.end() ? nullptr : *found;
}

} // namespace

void MovingPlaces::claim(View &view)
{
    if (m_moving.contains(&view) || m_waiting.contains(&view))
        return;
    if (m_moving.size() >= mostMoving) {
        View *yielding = view.isYieldable() ? nullptr : firstThat(m_moving, true);
        if (!yielding) {
            m_waiting.append(&view);
            return;
        }
        m_moving.removeOne(yielding);
        m_waiting.append(yielding);
        yielding->setMoving(false);
    }
    start(view);
}

void MovingPlaces::release(View &view)
{
    m_waiting.removeOne(&view);
    if (!m_moving.removeOne(&view) || m_waiting.isEmpty())
        return;
    View *next = firstThat(m_waiting, false);
    if (!next)
        next = m_waiting.first();
    m_waiting.removeOne(next);
    start(*next);
}

void MovingPlaces::start(View &view)
{
    m_moving.append(&view);
    view.setMoving(true);
}
