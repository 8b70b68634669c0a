#pragma once

#include "service/world/world.h"

namespace standin {

// Who is there. A person is online while one of their devices has a socket and, where it reports that, a visible
// window.
class Presence
{
public:
    explicit Presence(World &world);

    void setOnline(Id user, bool isOnline);             // somebody without a client
    QJsonObject record(Id user, Id viewer = 0) const;   // a viewer of 0 stands for everybody
    void refresh(Id user);                              // tells everybody what has changed
    void requireResync(int times) { m_resyncs = times; }

private:
    struct Device
    {
        bool isVisible = true;
        bool isAway = false;                            // said goodbye
        QString platform;
        Deadlines::Handle end = 0;
    };
    using Key = std::pair<Id, QString>;

    Answer connectDevice(const Call &call);
    void keep(const Key &key);                          // alive for another 90 seconds
    void drop(const Key &key);
    bool isOnline(Id user, QString *via = nullptr) const;

    World &m_world;
    std::map<Key, Device> m_devices;
    QSet<Id> m_played;
    QHash<Id, std::pair<QString, QJsonValue>> m_told;   // the way they are online ("" = none), and their game
    QHash<Id, QDateTime> m_lastSeen;
    int m_resyncs = 0;
};

}
