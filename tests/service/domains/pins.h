#pragma once

#include "service/world/world.h"

namespace standin {

QList<Id> pinsFor(const Chat &chat, Id user);           // without what that member has cleared or deleted

// Pinned messages of each chat.
class Pins
{
public:
    explicit Pins(World &world);

    const Event &pin(Id message, const Cause &cause);
    const Event &unpin(Chat &chat, Id message, const Cause &cause);
    void forget(Chat &chat, Id message);                // it was deleted

private:
    const Event &tell(Chat &chat, const QString &event, Id message, const Cause &cause);

    World &m_world;
};

}
