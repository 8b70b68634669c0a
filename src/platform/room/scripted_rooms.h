#pragma once

#include "media_rooms.h"

#include <QList>

class ScriptedRoom;

// For tests: rooms in which happens what the test says.
class ScriptedRooms : public MediaRooms
{
public:
    Lack missing = Nothing;
    bool isSlow = false;                    // no join ends before the test admits or refuses it
    QList<ScriptedRoom *> open;             // not left yet, the oldest first

    Lack lack() override { return missing; }
    std::unique_ptr<MediaRoom> create() override;
};
