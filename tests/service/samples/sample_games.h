#pragma once

#include "service/service.h"

namespace standin {

// For the sample world: tables of winners, and a sea battle of the family in which the move is the first person's.
void addSampleGames(Service &service);

}
