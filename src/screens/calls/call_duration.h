#pragma once

#include "utils/time_text.h"

#include <chrono>

// "00:07", "12:30", and from an hour on "01:02:03".
inline QString formatCallDuration(std::chrono::seconds duration)
{
    return time_text::callLength(duration.count());
}
