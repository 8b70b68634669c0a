#pragma once

class SessionProviders;
struct Machine;

// The program's state of calls.
struct Calls
{
    Calls(SessionProviders &all, Machine &machine);

    class CallSettingsProvider &settings;
    class CallProvider &current;
};
