#pragma once

#include "debug_log_service.h"

#include <QCoroTask>

// Lets a task run on by itself. What it fails with goes to the diagnostic log, as nobody waits for it.
template<typename T>
QCoro::Task<> inBackground(QCoro::Task<T> task)
{
    try {
        co_await task;
    } catch (const std::exception &error) {
        DebugLogService::error(QStringLiteral("async: ") + QString::fromUtf8(error.what()).left(400));
    }
}
