#pragma once

#include "utils/debug_log_service.h"

#include <QDebug>

// The steps of a call. No part of a room's token belongs here.

inline void printCallStep(const QString &text)
{
    qInfo().noquote() << QStringLiteral("📞 ") + text;
}

inline void logCallStep(const QString &text)                // in the diagnostic log, too
{
    printCallStep(text);
    DebugLogService::call(text);
}
