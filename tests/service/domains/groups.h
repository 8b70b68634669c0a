#pragma once

#include "service/world/world.h"

namespace standin {

// Groups and who is in them.
class Groups
{
public:
    explicit Groups(World &world);

    Chat &create(const QString &name, Id creator, const QList<Id> &others);
    void add(Chat &chat, Id user, Id by);               // somebody adds them
    void join(Chat &chat, Id user);                     // they come by themselves
    void leave(Chat &chat, Id user);
    void expel(Chat &chat, Id user, Id by);
    void update(Chat &chat) { m_world.hub.toChat(chat, "chat.updated", {{"chat_id", chat.id}}); }
    Chat &managed(const Call &call);                    // refuses who is no administrator

private:
    Answer change(const Call &call);
    Chat &groupOf(const Call &call);
    Member &moderated(const Call &call, Chat &chat);    // the member whom it concerns; refuses for the owner and oneself
    void letIn(Chat &chat, Id user);
    void letOut(Chat &chat, Id user);

    World &m_world;
    QHash<std::pair<Id, Id>, Member> m_left;            // by chat and user: as they were when they left it
};

}
