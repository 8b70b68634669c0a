#pragma once

#include "service/world/world.h"

namespace standin {

// Which device looks at which chat, and who is typing.
class Focus
{
public:
    explicit Focus(World &world);

    bool looksAt(Id user, Id chat) const;
    void look(Id user, const QString &device, Id chat, const QString &socket);
    void lookAway(Id user, const QString &device);

private:
    struct Look
    {
        Id user;
        QString device;
        Id chat;
        QString socket;                         // the look ends with it
        Deadlines::Handle end;                  // … or without a repetition
    };

    void end(std::function<bool(const Look &)> condition);
    void tell(Id user, Id chat, bool isViewing);

    World &m_world;
    QList<Look> m_looks;
};

}
