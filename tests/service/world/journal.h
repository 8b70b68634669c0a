#pragma once

#include "chat.h"
#include "deadlines.h"
#include "service/http/router.h"

#include <deque>

namespace standin {

// One numbered change, as /v2/sync tells it.
struct Event
{
    Id id = 0;
    Id chat = 0;
    Id seq = 0;
    QString type;
    Cause cause;
    QJsonObject payload;
    QDateTime at;
    QSet<Id> readers;                   // who was in the chat, or the one it is for

    QJsonObject json() const;
};

// Every change of every chat, in order. What a key did is found here, too: a repeated write gives it again.
class Journal
{
public:
    explicit Journal(const Deadlines &deadlines) : m_deadlines(deadlines) {}

    const Event &add(Chat &chat, const QString &type, const QJsonObject &payload, const Cause &cause);
    const Event &addFor(Id user, Chat &chat, const QString &type, const QJsonObject &payload, const Cause &cause);

    const Event *byKey(const Cause &cause) const;       // none for an unknown key, and for a write without one
    void seal();                                        // nobody catches up on what is there now
    const std::deque<Event> &events() const { return m_events; }
    Id lastId() const { return m_events.empty() ? 0 : m_events.back().id; }

private:
    const Event &write(Chat &chat, const QString &type, const QJsonObject &payload, const Cause &cause, QSet<Id> readers);

    const Deadlines &m_deadlines;
    std::deque<Event> m_events;
    QHash<QString, const Event *> m_byKey;
};

QString timeText(const QDateTime &time);                // "" for none
QJsonValue timeValue(const QDateTime &time);            // null for none

}
