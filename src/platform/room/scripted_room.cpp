#include "scripted_room.h"

#include "scripted_rooms.h"

ScriptedRoom::ScriptedRoom(ScriptedRooms &script) : m_script(script)
{
    m_script.open.append(this);
}

ScriptedRoom::~ScriptedRoom()
{
    m_script.open.removeOne(this);
    m_admitted.resolve(false);
}

QCoro::Task<> ScriptedRoom::join(QString address, QString token)
{
    this->address = address;
    this->token = token;
    if (!m_script.isSlow)
        admit();
    const Deferred<bool> admitted = m_admitted;
    const bool isAdmitted = co_await admitted;
    if (!isAdmitted)
        throw RoomError(QStringLiteral("401 Unauthorized - invalid token"));
}

void ScriptedRoom::showIn(QVideoSink *view, QSize size)
{
    this->view = view;
    viewSize = size;
}

void ScriptedRoom::admit() { answerJoin(true); }
void ScriptedRoom::refuse() { answerJoin(false); }

void ScriptedRoom::answerJoin(bool isAdmitted)
{
    Deferred<bool> admitted = m_admitted;
    if (admitted.isReady())
        return;
    if (isAdmitted)
        setConnection(Connection::connected);
    admitted.resolve(isAdmitted);
}

void ScriptedRoom::setOther(std::optional<Participant> other)
{
    State next = state();
    next.others.clear();
    if (other)
        next.others.append(*other);
    set(next);
}

void ScriptedRoom::setConnection(Connection connection)
{
    State next = state();
    next.connection = connection;
    if (connection == Connection::disconnected)
        next.others.clear();
    set(next);
}
