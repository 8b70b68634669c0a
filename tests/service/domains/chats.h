#pragma once

#include "service/world/world.h"

namespace standin {

// The chat list of each member, and what a member does to a chat as a whole.
class Chats
{
public:
    explicit Chats(World &world);

    Chat &personal(Id one, Id other);                   // made when there is none; with oneself, too
    Chat &add(const QString &type, const QString &name, Id creator);
    Member &join(Chat &chat, Id user);                  // without telling anybody
    void erase(Chat &chat);                             // for everybody
    const Event &clear(Chat &chat, bool forAll, const Cause &cause);

private:
    QJsonArray list(Id user) const;
    int unread(Id user) const;
    void leaveList(Chat &chat, const Cause &cause);
    Answer remove(const Call &call);
    void dropMessages(Chat &chat);

    World &m_world;
};

}
