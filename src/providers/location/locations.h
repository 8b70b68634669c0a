#pragma once

class SessionProviders;

// The program's state of live locations.
struct Locations
{
    explicit Locations(SessionProviders &all);

    class LocationService &service;
};
