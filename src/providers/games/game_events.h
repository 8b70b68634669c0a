#pragma once

#include "services/games/game_event.h"

#include <QObject>

// Tells that a game has changed. Who shows one asks `GameEvent::concerns`, and reads it again.
class GameEvents : public QObject
{
    Q_OBJECT

signals:
    void arrived(const GameEvent &event);
    void reconnected();                     // events may have been missed
};
