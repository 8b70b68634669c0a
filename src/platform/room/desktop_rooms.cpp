#include "desktop_rooms.h"

#include "desktop_room.h"

MediaRooms::Lack DesktopRooms::lack()
{
    return SmallProgram::handleOf(SmallProgram::MediaCore) < 0 ? Client : SmallProgram::canBeConfined() ? Nothing : Confinement;
}

std::unique_ptr<MediaRoom> DesktopRooms::create()
{
    return std::make_unique<DesktopRoom>(m_worker);
}
