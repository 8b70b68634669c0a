#include "stories.h"

Stories::Stories(SessionProviders &) {}
