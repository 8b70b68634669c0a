#pragma once

#include "apart/small_program.h"
#include "utils/turnstile.h"

// The small program that plays films and sounds, with a process for each.
struct PlayerProgram : SmallProgram
{
    PlayerProgram() : SmallProgram(Player) {}

    // A small film may ask for half a gigabyte before it shows anything, and may come by the dozen.
    Turnstile beginnings{4};
};
