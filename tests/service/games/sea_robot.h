#pragma once

#include "sea_battle.h"

namespace standin {

QJsonArray anyFleet();

// Shoots beside a ship that was hit, else anywhere it may.
void playAsRobot(SeaBattle &game, Id robot);

}
