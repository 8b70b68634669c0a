#pragma once

class SessionProviders;

// The program's state of games.
struct Games
{
    explicit Games(SessionProviders &all);
};
