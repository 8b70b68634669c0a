#pragma once

#include "utils/stored_names.h"

// How much the interface may cost. Only On leaves out its heavier effects.
enum class PerformanceMode { Auto, On, Off };

template<>
struct StoredNames<PerformanceMode>
{
    static constexpr const char *list[] = {"auto", "on", "off"};
};
