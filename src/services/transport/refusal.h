#pragma once

#include "api_exception.h"
#include "utils/json.h"

#include <algorithm>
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

// Whether other calls would fare no better now: the service is silent, overloaded or not there. Such a refusal says
// nothing of the call itself.
inline bool isServiceAway(std::optional<int> refusal)
{
    static constexpr int away[] = {408, 425, 429, 502, 503, 504};
    return !refusal || std::find(std::begin(away), std::end(away), *refusal) != std::end(away);
}

// Whether a refusal with this status stays one until the user does something.
inline bool isLastingRefusal(std::optional<int> status)
{
    return status && *status >= 400 && *status < 500 && *status != 408 && *status != 429;
}

// Whether the service may have done it all the same: only the answer may have been lost.
inline bool mayBeDone(const std::exception_ptr &failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const ApiException &refusal) {
        return refusal.status == 408 || refusal.status.value_or(500) >= 500;
    } catch (const TransportException &silence) {
        return silence.kind != TransportException::Refused && silence.kind != TransportException::HostNotFound;
    } catch (...) {
        return true;
    }
}

// Whether the same question may be answered a little later.
inline bool isPassing(const std::exception_ptr &failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const ApiException &refusal) {
        return isServiceAway(refusal.status) || *refusal.status >= 500;
    } catch (const JsonError &) {           // it was answered
        return false;
    } catch (...) {
        return true;
    }
}
