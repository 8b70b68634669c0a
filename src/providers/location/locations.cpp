#include "locations.h"

#include "providers/session_providers.h"
#include "services/location/location_service.h"

Locations::Locations(SessionProviders &all) : service(all.own<LocationService>(all.api)) {}
