#pragma once

#include "media_rooms.h"

// Real rooms, through the media core in the folder "media-core" beside the program.
class DesktopRooms : public MediaRooms
{
public:
    bool isAvailable() override;
    std::unique_ptr<MediaRoom> create() override;
};
