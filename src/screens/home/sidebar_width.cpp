/*
 * Changes the width step by step from its present value, keeps it at 72 or within 220 to 600, and
 * stores it after 400 ms.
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

void SidebarWidth::drag(qreal dx)
{
    const qreal width = m_value + dx;
    // From 280, -90 gives 190 and collapses to 72; from 72, any positive step opens at 220, to
    // which withinBounds raises 0.
    if (!isCollapsed())
        m_value = width >= 200 ? withinBounds(width) : collapsed;
    else if (dx > 0)
        m_value = withinBounds(0);
    m_saving.start(400ms, [this] { m_preferences.setDouble(storedAs, m_value); });
    emit changed();
}
