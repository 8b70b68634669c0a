#include "scripted_rooms.h"

#include "scripted_room.h"

std::unique_ptr<MediaRoom> ScriptedRooms::create()
{
    return std::make_unique<ScriptedRoom>(*this);
}
