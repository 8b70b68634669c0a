#pragma once

#include "service/service.h"

namespace standin {

// What the settings of the first sample account show: other devices, blocked people, and one who sees no stories.
void addSampleAccountDetails(Service &service);

}
