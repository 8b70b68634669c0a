#pragma once

#include "api_exception.h"

#include <exception>

// The status with which the service refused a call; none when it didn't answer at all.
inline std::optional<int> refusalStatus(const std::exception_ptr &error)
{
    try {
        std::rethrow_exception(error);
    } catch (const ApiException &refusal) {
        return refusal.status;
    } catch (...) {
        return std::nullopt;
    }
}
