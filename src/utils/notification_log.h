#pragma once

#include "debug_log_service.h"

// Whoever keeps a message or a reaction from being told says so: people ask why they heard nothing.
inline void logNoNotification(qint64 chatId, qint64 messageId, const char *reason)
{
    DebugLogService::push(QStringLiteral("no notification: chat=%1 message=%2, %3").arg(chatId).arg(messageId).arg(QLatin1String(reason)));
}
