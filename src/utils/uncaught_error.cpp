/*
 * Logs an exception that nothing caught, in Qt's log and the diagnostic one, unless the network or
 * a time limit caused it.
 */
#include "uncaught_error.h"

#include "debug_log_service.h"
#include "waiting.h"

#include <QDebug>

constexpr int longestLine = 400;

void reportUncaught(const std::exception &error)
{
    if (dynamic_cast<const NetworkFailure *>(&error) || dynamic_cast<const TimeLimitExceeded *>(&error))
        return;
    const QString line = ("async: " + QString::fromUtf8(error.what())).left(longestLine);
    qWarning().noquote() << line;
    DebugLogService::error(line);
}
