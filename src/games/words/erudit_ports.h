#pragma once

#include "providers/games/games.h"

class AppToast;
class NicknameProvider;

// What the word game's page works with. All of it outlives the page.
struct EruditPorts
{
    Games *games = nullptr;
    NicknameProvider *nicknames = nullptr;
    AppToast *toast = nullptr;
};
