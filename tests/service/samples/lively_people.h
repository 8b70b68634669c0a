#pragma once

#include "service/world/world.h"

namespace standin {

// People without a client of their own who read and answer what is written to them, so that a single client has
// somebody to talk to.
class LivelyPeople
{
public:
    explicit LivelyPeople(World &world);

private:
    void hear(const Message &message);
    void answer(Id user, Id chat, Id message);

    World &m_world;
    int m_count = 0;
};

}
