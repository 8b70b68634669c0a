#pragma once

#include "debug_log_service.h"
#include "uncaught_error.h"

#include <QCoroTask>

// Lets a task run on by itself, as nobody waits for it.
template<typename T>
QCoro::Task<> inBackground(QCoro::Task<T> task)
{
    try {
        co_await task;
    } catch (const std::exception &error) {
        reportUncaught(error);
    }
}
