#pragma once

#include "apart/film_messages.h"
#include "apart/small_program.h"
#include "utils/turnstile.h"

// The small program that plays films and sounds, with a process for each.
struct PlayerProgram : SmallProgram
{
    PlayerProgram() : SmallProgram(Player) {}

    Turnstile beginnings{film::mostSmallBeginnings};
};
