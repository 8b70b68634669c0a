#include "desktop_presence_service.h"

#include "utils/debug_log_service.h"

#include <QDebug>

constexpr std::chrono::seconds graceTime{7};

void DesktopPresenceService::visible()
{
    m_grace.stop();
    m_isWindowVisible = true;
    if (!std::exchange(m_reportedHidden, false))
        return;
    qInfo("🟢 presence: window visible → online");
    DebugLogService::v2("presence: window visible → online");
    m_report(true);
}

void DesktopPresenceService::hidden()
{
    m_isWindowVisible = false;
    m_grace.start(graceTime, [this] { reportHidden(); });
}

void DesktopPresenceService::reportHidden()
{
    if (std::exchange(m_reportedHidden, true))
        return;
    qInfo("🔴 presence: window hidden → offline for others");
    DebugLogService::v2("presence: window hidden → offline for others");
    m_report(false);
}
