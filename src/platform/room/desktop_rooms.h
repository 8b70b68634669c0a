#pragma once

#include "media_rooms.h"
#include "utils/worker.h"

// Real rooms, through the media core in the folder "media-core" beside the program.
class DesktopRooms : public MediaRooms
{
public:
    Lack lack() override;
    std::unique_ptr<MediaRoom> create() override;

private:
    Worker m_worker;                                        // a room that goes needn't wait for what it has begun
};
