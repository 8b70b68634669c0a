#pragma once

#include "service/world/world.h"

namespace standin {

// Reactions to messages, the posts of channels among them: one a person and message.
class Reactions
{
public:
    enum Wish { Toggle, Add, Remove };

    explicit Reactions(World &world);

    const Event &react(Id message, const QString &emoji, Wish wish, const Cause &cause);

private:
    World &m_world;
};

}
