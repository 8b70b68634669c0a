/*
 * Reads the version, support address and rights notice from the current configuration on each
 * call, and counts taps on the version until toolsWanted goes out.
 */
#include "about_program.h"

#include "config/api_config.h"
#include "config/app_version.h"

static constexpr int tapsForTools = 6;
static constexpr milliseconds longestPause{1500};

QString AboutProgram::version()
{
    return AppVersion::current().version;
}

QString AboutProgram::supportEmail()
{
    return ApiConfig::current().supportEmail;
}

QString AboutProgram::rightsNotice()
{
    return QString(ApiConfig::current().rightsNotice).replace(QLatin1String("%1"), QString::number(Clock::current().now().date().year()));
}

void AboutProgram::tapVersion()
{
    const milliseconds now = Clock::current().elapsed();
    // The exchange yields the previous tap's time while storing this one: a pause of 1500 ms still
    // counts, 1501 ms starts again at one.
    if (now - std::exchange(m_lastTap, now) > longestPause)
        m_taps = 0;
    if (++m_taps < tapsForTools)
        return;
    m_taps = 0;
    emit toolsWanted();
}
