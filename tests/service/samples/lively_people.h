#pragma once

#include "service/world/world.h"

namespace standin {

// People without a client of their own who read and answer what is written to them, play along and walk about with
// their live locations, so that a single client has company.
class LivelyPeople
{
public:
    explicit LivelyPeople(World &world);

private:
    bool hasClient(Id user) const;
    void hear(const Message &message);
    void turnDown(Id call, Id caller, Id callee);
    void walk();
    void answer(Id user, Id chat, Id message);

    World &m_world;
    int m_count = 0;
    int m_steps = 0;
};

}
