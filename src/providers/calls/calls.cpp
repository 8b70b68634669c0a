#include "calls.h"

Calls::Calls(SessionProviders &) {}
