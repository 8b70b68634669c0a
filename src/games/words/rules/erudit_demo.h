#pragma once

#include "models/games/erudit_state.h"

// A game for trying the tiles without the service: the robot never answers, and it never ends.
EruditState demoState(qint64 chatId, qint64 myUserId);
EruditState demoApply(EruditState state, const EruditTiles &played, const QStringList &rackLeft);
