#pragma once

#include "word_game.h"

namespace standin {

// Plays the word of a small vocabulary that scores most, or passes.
void playAsRobot(WordGame &game, Id robot);

}
