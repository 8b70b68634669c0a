#pragma once

#include "service/world/world.h"

namespace standin {

// Signalling of one-to-one calls. Until it is given a media server there is none behind the address that it hands out.
class Calls
{
public:
    explicit Calls(World &world);

    void useMediaServer(const QString &address, const QByteArray &secret);      // room/media_server.h
    void decline(Id call) { finish(m_rings.at(call), "declined"); }
    bool isRinging(Id call) const { return m_rings.at(call).status == u"ringing"; }

    // What a call leaves in the chat.
    static Message trace(Id caller, const QString &type, const QString &status, qint64 seconds);

    std::function<void(Id call, Id caller, Id callee)> onRinging;

private:
    struct Ring
    {
        Id id = 0;
        Id caller = 0;
        Id callee = 0;
        QString type;
        QString status = "ringing";
        QDateTime at;
        QDateTime acceptedAt;
        QString acceptedBy;                             // the callee's device
        Deadlines::Handle timeout = 0;
        bool hasRungOut = false;                        // a cancellation means from now on that nobody answered
    };

    Answer start(const Call &call);
    Answer accept(const Call &call);
    bool isIn(const Ring &ring, Id user) const;
    void finish(Ring &ring, const QString &status);
    void addMessage(const Ring &ring);
    void tell(const Ring &ring, Id user, const QString &status);
    void push(const Ring &ring, const QString &status);
    QJsonObject record(const Ring &ring, Id viewer = 0) const;
    QJsonObject room(const Ring &ring, Id user) const;
    Ring &find(const Call &call);

    World &m_world;
    std::map<Id, Ring> m_rings;
    QSet<Id> m_refusing;                                // takes no calls
    QString m_mediaAddress;
    QByteArray m_mediaSecret;
};

}
