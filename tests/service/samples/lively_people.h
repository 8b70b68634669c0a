#pragma once

#include "service/world/world.h"

namespace standin {

// People as whom nobody has ever signed in: they read and answer what is written to them, play along and walk about with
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
    QObject m_owner;                        // of what is heard
    QSet<Id> m_signedIn;                    // at some time: nobody speaks for them, also while their program is closed
    int m_count = 0;
    int m_steps = 0;
};

}
