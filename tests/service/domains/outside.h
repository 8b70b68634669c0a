#pragma once

#include "service/world/world.h"

namespace standin {

// What lies outside the REST interface: the update feed, the terms, a map and a place search.
class Outside
{
public:
    explicit Outside(World &world);

    void offerUpdate(const QString &version, const QByteArray &installer, const QByteArray &signature = {});

private:
    World &m_world;
    QString m_version;
    QString m_signature;
};

}
