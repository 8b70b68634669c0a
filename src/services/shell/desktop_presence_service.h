#pragma once

#include "utils/timer.h"

// Tells the service when the window has been hidden for a while, and when it is back.
class DesktopPresenceService
{
public:
    // `report` tells the service whether the window can be seen.
    explicit DesktopPresenceService(std::function<void(bool isVisible)> report) : m_report(std::move(report)) {}

    void visible();
    void hidden();
    bool isWindowVisible() const { return m_isWindowVisible; }

private:
    void reportHidden();

    std::function<void(bool)> m_report;
    bool m_isWindowVisible = true;
    bool m_reportedHidden = false;
    Timer m_grace;
};
