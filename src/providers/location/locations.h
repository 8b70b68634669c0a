#pragma once

struct Machine;
class SessionProviders;

// The program's state of live locations.
struct Locations
{
    Locations(SessionProviders &all, Machine &machine);

    class Opener &opener;                                   // for routes
    class LocationService &service;
    class GeoSearch &places;
    class LiveLocationProvider &live;
};
