#pragma once

class SessionProviders;

// The program's state of calls.
struct Calls
{
    explicit Calls(SessionProviders &all);

    class CallSettingsProvider &settings;
};
