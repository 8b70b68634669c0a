#pragma once

#include "service/world/world.h"

namespace standin {

// Coming into a group: at once where it is open, else by a request that an administrator answers.
class Joining
{
public:
    explicit Joining(World &world);

    void ask(Chat &chat, Id user);
    void forget(Id chat, Id user);                      // they are in
    bool hasAsked(Id chat, Id user) const;
    int pending(Id chat) const;

private:
    struct Wish
    {
        Id id;
        Id chat;
        Id user;
        QDateTime at;
    };

    void decide(const Call &call);

    World &m_world;
    QList<Wish> m_wishes;
};

}
