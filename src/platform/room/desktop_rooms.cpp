#include "desktop_rooms.h"

#include "desktop_room.h"

bool DesktopRooms::isAvailable()
{
    return SmallProgram::mediaCore() >= 0;
}

std::unique_ptr<MediaRoom> DesktopRooms::create()
{
    return std::make_unique<DesktopRoom>(m_worker);
}
