#pragma once

#include "service/world/world.h"

namespace standin {

// Places in messages: one-time, or live and moving until they run out.
class Locations
{
public:
    explicit Locations(World &world);

    // `seconds`: none = one-time, 0 = live until stopped
    Id share(Id user, Id chat, double latitude, double longitude, std::optional<int> seconds = {});
    void move(Id message, const QJsonObject &point);    // "lat", "lng"; optional "accuracy_m", "heading", "at"
    void moveBy(Id message, double latitude, double longitude);
    void stop(Id message);
    QList<Id> sharers(Id chat) const;
    QList<Id> running() const;                          // messages of live shares

private:
    struct Share
    {
        QJsonObject state;                              // the record Live location
        Deadlines::Handle end = 0;
        qint64 nextUpload = 0;                          // not before that moment
    };

    void addMarks(Router &router);
    Id ownMessage(const Call &call) const;              // refuses another's
    Share &own(const Call &call);                       // and one that is over
    void extend(Id message, int seconds);
    void mark(Share &share, const QString &name, const QJsonValue &value);
    void tell(const Share &share, const QString &name, const QJsonObject &data);
    void store(const Share &share);                     // in the message's attachment

    World &m_world;
    std::map<Id, Share> m_shares;                       // running ones, by message
};

}
