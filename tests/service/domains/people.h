#pragma once

#include "service/world/world.h"

namespace standin {

// Finding people and groups: by text, number or public handle.
class People
{
public:
    explicit People(World &world);

private:
    Answer search(const Call &call) const;
    QJsonObject resolve(const Call &call) const;
    QJsonObject resolveGroup(const Call &call) const;

    World &m_world;
};

}
