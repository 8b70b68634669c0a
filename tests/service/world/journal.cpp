/*
 * Appends each change to one list, with an id that counts through the whole journal and a seq that
 * counts within its chat. Writes with a key are also indexed by user and key, so that a repeat can
 * be answered from the first event.
 */
#include "journal.h"

namespace standin {

namespace {

// The space keeps pairs apart: user 1 with key "23" gives "1 23", user 12 with key "3" gives "12
// 3".
QString keyName(const Cause &cause) { return QString::number(cause.user) + ' ' + cause.key; }

}

QString timeText(const QDateTime &time)
{
    return time.isValid() ? time.toUTC().toString(Qt::ISODateWithMs) : QString();
}

QJsonValue timeValue(const QDateTime &time)
{
    return time.isValid() ? QJsonValue(timeText(time)) : QJsonValue();
}

QJsonObject Event::json() const
{
    return {{"id", id}, {"chat_id", chat}, {"seq", seq}, {"type", type}, {"actor_user_id", cause.user},
            {"client_op_id", cause.key.isEmpty() ? QJsonValue() : cause.key}, {"payload", payload},
            {"created_at", timeText(at)}};
}

const Event &Journal::add(Chat &chat, const QString &type, const QJsonObject &payload, const Cause &cause)
{
    // The readers are the members at this moment; who joins later is not among them.
    QSet<Id> readers;
    for (const auto &[id, member] : chat.members)
        readers << id;
    return write(chat, type, payload, cause, readers);
}

const Event &Journal::addFor(Id user, Chat &chat, const QString &type, const QJsonObject &payload, const Cause &cause)
{
    return write(chat, type, payload, cause, {user});
}

const Event &Journal::write(Chat &chat, const QString &type, const QJsonObject &payload, const Cause &cause,
                            QSet<Id> readers)
{
    m_events.push_back({lastId() + 1, chat.id, ++chat.seq, type, cause, payload, m_deadlines.time(), readers});
    const Event &event = m_events.back();
    // The first event of a key stays its answer when a write adds several. The pointer remains
    // valid because a deque does not move its elements on push_back.
    if (!cause.key.isEmpty() && !m_byKey.contains(keyName(cause)))
        m_byKey.insert(keyName(cause), &event);
    return event;
}

// The events themselves stay, so lastId() goes on counting from them and byKey() still finds them,
// though with an empty payload.
void Journal::seal()
{
    for (Event &event : m_events) {
        event.readers.clear();
        event.payload = {};
    }
}

const Event *Journal::byKey(const Cause &cause) const
{
    return cause.key.isEmpty() ? nullptr : m_byKey.value(keyName(cause));
}

}
