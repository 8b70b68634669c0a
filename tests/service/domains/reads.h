#pragma once

#include "service/world/world.h"

namespace standin {

// What reached whom, and who has read it.
class Reads
{
public:
    explicit Reads(World &world);

    // 0 = all messages. `socket` names the connection that need not hear of it.
    const Event &read(Chat &chat, Id upTo, const Cause &cause, const QString &socket = {});
    void deliver(Chat &chat, Id user, const QString &socket = {});

private:
    QJsonObject receipts(const Call &call) const;

    World &m_world;
};

}
