#include "games.h"

Games::Games(SessionProviders &) {}
