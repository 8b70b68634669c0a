#pragma once

#include "service/world/world.h"

namespace standin {

// The second generation: capabilities, keyed writes, and the event log.
class Sync
{
public:
    explicit Sync(World &world);

    void setCapabilities(const QStringList &names) { m_capabilities = names; }
    // What the user may learn of, in order, after that event
    QJsonArray eventsFor(Id user, Id since, int limit, bool *hasMore = nullptr) const;

private:
    void addWrites(Router &router);

    World &m_world;
    QStringList m_capabilities{"write_v2", "read_v2", "multi_device_v2"};
};

}
