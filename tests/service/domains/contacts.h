#pragma once

#include "service/world/world.h"

namespace standin {

// Who knows whom, who asked whom, who blocked whom, and the names that people give each other.
class Contacts
{
public:
    explicit Contacts(World &world);

    QString relation(Id viewer, Id other) const;        // as "contact_status" says it
    bool areContacts(Id one, Id other) const { return relation(one, other) == u"accepted"; }
    bool hasBlocked(Id user, Id other) const { return m_blocked.value(user).contains(other); }
    QList<Id> of(Id user) const;

    Id ask(Id user, Id other);                          // the request's id; 0 when it accepted the other's
    void accept(Id user, Id other);
    void remove(Id user, Id other);
    void setBlocked(Id user, Id other, bool isBlocked);

private:
    struct Link
    {
        Id request = 0;
        Id from = 0;
        bool isAccepted = false;
    };
    using Pair = std::pair<Id, Id>;

    static Pair pair(Id one, Id other) { return std::minmax(one, other); }
    Id asker(const Call &call) const;
    QJsonArray people(const QList<Id> &ids, Id viewer) const;

    World &m_world;
    std::map<Pair, Link> m_links;
    QHash<Id, QSet<Id>> m_blocked;
    QHash<Id, std::map<Id, QString>> m_nicknames;
};

}
