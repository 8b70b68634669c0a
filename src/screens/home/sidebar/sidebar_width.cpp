/*
 * Keeps the sidebar's width at 72 or within 220 to 600, and stores it 400 ms after a drag.
 */
#include "sidebar_width.h"

#include "platform/preferences.h"

using namespace std::chrono_literals;

namespace {

const QString storedAs = QStringLiteral("desktop_sidebar_width_v1");

qreal withinBounds(qreal width)
{
    return std::clamp(width, 220.0, 600.0);
}

} // namespace

SidebarWidth::SidebarWidth(Preferences &preferences) : m_preferences(preferences)
{
    if (const std::optional<double> stored = preferences.getDouble(storedAs))
        m_value = *stored > collapsed ? withinBounds(*stored) : collapsed;
}

void SidebarWidth::drag(qreal from, qreal distance)
{
    const qreal width = from + distance;
    const bool opens = from <= collapsed && distance > 0;
    // From 280, -70 gives 210 and so 220, -90 gives 190 and so 72; from 72, any pull outwards
    // opens it.
    m_value = opens || width >= 200 ? withinBounds(width) : collapsed;
    m_saving.start(400ms, [this] { m_preferences.setDouble(storedAs, m_value); });
    emit changed();
}
