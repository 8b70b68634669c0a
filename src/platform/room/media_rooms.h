#pragma once

#include <memory>

class MediaRoom;

// The media client, through whose rooms the sound and the picture of calls travel.
class MediaRooms
{
public:
    virtual ~MediaRooms() = default;
    enum Lack { Nothing, Client, Confinement };             // on a system without the last one callers could get at the user's files
    virtual Lack lack() = 0;
    virtual std::unique_ptr<MediaRoom> create() = 0;        // only where nothing is lacking
};
