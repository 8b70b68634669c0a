#pragma once

#include <memory>

class MediaRoom;

// The media client, through whose rooms the sound and the picture of calls travel.
class MediaRooms
{
public:
    virtual ~MediaRooms() = default;
    virtual bool isAvailable() = 0;                         // the first question loads it
    virtual std::unique_ptr<MediaRoom> create() = 0;        // only where it is available
};
