#pragma once

#include "service/service.h"

namespace standin {

// For the sample world: tables of winners, a word game, and a sea battle of the family. In both the move is the first person's.
void addSampleGames(Service &service);

}
