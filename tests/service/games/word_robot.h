#pragma once

#include "word_game.h"

namespace standin {

// Plays the best of the first few short words that come to its mind, or passes.
void playAsRobot(WordGame &game, Id robot);

}
