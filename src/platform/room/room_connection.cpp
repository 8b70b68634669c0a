#include "room_connection.h"

#include "utils/background.h"

using Connection = MediaRoom::Connection;

namespace {

std::exception_ptr roomError(const std::string &why)
{
    return std::make_exception_ptr(RoomError(QString::fromStdString(why)));
}

// From now on the core records and plays by itself, free of echo and noise.
QCoro::Task<lk::NewPlatformAudioResponse> openSoundDevices(MediaCore &core)
{
    return core.worker().run([&core] {
        lk::FfiRequest request;
        request.mutable_new_platform_audio();
        return core.request(request).new_platform_audio();
    });
}

} // namespace

QCoro::Task<> RoomConnection::join(QString address, QString token)
{
    m_isJoining = true;
    inBackground(connectWithSound(address, token));
    return m_joined.task();
}

QCoro::Task<> RoomConnection::connectWithSound(QString address, QString token)
{
    const lk::NewPlatformAudioResponse devices = co_await openSoundDevices(m_core);
    m_handles.own(devices.platform_audio().handle());
    m_state.lacksMicrophone = devices.platform_audio().info().recording_device_count() <= 0;
    if (m_joined.isReady()) {                               // it was left, or the core has given up
        m_isJoining = false;
        if (m_isLeaving)
            deleteLater();
        co_return;
    }
    lk::FfiRequest request;
    lk::ConnectRequest &connect = *request.mutable_connect();
    connect.set_url(address.toStdString());
    connect.set_token(token.toStdString());
    connect.mutable_options()->set_auto_subscribe(true);
    connect.mutable_options()->set_adaptive_stream(true);
    connect.mutable_options()->set_dynacast(true);
    connect.mutable_options()->set_single_peer_connection(false);       // servers of every version know two connections
    const lk::FfiResponse answer = m_core.request(request);
    if (answer.has_connect()) {
        m_joinId = answer.connect().async_id();
        co_return;
    }
    m_isJoining = false;
    m_joined.fail(roomError("the media core refuses to connect"));
}

void RoomConnection::leave()
{
    m_isLeaving = true;
    onChange = nullptr;
    m_view = nullptr;
    m_own.setMicrophoneOn(false);
    m_own.setCameraOn(false);
    if (!m_isJoining)
        disconnectRoom();
    m_joined.fail(roomError("the room was left"));
}

void RoomConnection::showIn(QVideoSink *view, QSize size)
{
    m_view = view;
    m_others.setShownSize(size);
}

void RoomConnection::hear(const lk::FfiEvent &event)
{
    if (event.has_connect() && event.connect().async_id() == m_joinId)
        begin(event.connect());
    else if (event.has_publish_track())
        m_own.hear(event.publish_track());
    else if (event.has_room_event() && event.room_event().room_handle() == m_room)
        hearInRoom(event.room_event());
    else if (event.has_disconnect() && event.disconnect().async_id() == m_leaveId)
        deleteLater();
    else if (event.has_panic()) {
        qWarning("📞 The media core has given up: %s", event.panic().message().c_str());
        m_isJoining = m_isJoining && !m_joinId;             // the sound devices may still be on their way to it
        lose();
        tell();
        m_joined.fail(roomError(event.panic().message()));
    }
}

void RoomConnection::see(MediaCore::Handle stream, const QVideoFrame &picture)
{
    if (m_view && stream == m_others.shownStream())
        m_view->setVideoFrame(picture);
}

void RoomConnection::begin(const lk::ConnectCallback &event)
{
    m_isJoining = false;
    if (event.has_result()) {
        m_room = m_handles.own(event.result().room().handle());
        m_identity = event.result().local_participant().info().identity();
        m_others.begin(event.result());
        lk::FfiRequest ready;                               // no event comes before this
        ready.mutable_ready_for_room_event()->set_room_handle(m_room);
        m_core.request(ready);
    }
    const MediaCore::Handle me = m_handles.own(event.result().local_participant().handle());
    if (m_isLeaving)
        return disconnectRoom();
    if (!event.has_result()) {
        m_joined.fail(roomError(event.error()));
        return;
    }
    m_own.begin(me, !m_state.lacksMicrophone);
    m_state.connection = Connection::connected;
    tell();
    m_joined.resolve();
}

void RoomConnection::hearInRoom(const lk::RoomEvent &event)
{
    m_others.hear(event);
    m_own.hear(event);
    if (event.has_disconnected())
        lose();
    else if (event.has_reconnecting() && m_state.connection == Connection::connected)
        m_state.connection = Connection::reconnecting;
    else if (event.has_reconnected() && m_state.connection == Connection::reconnecting)
        m_state.connection = Connection::connected;
    else if (event.has_connection_quality_changed() && event.connection_quality_changed().participant_identity() == m_identity)
        m_state.isConnectionWeak = isWeak(event.connection_quality_changed().quality());
    tell();
}

// The core doesn't say then that the others are gone.
void RoomConnection::lose()
{
    m_own.setMicrophoneOn(false);
    m_own.end();
    m_others.end();
    m_state.connection = Connection::disconnected;
}

void RoomConnection::disconnectRoom()
{
    lose();
    lk::FfiRequest request;
    request.mutable_disconnect()->set_room_handle(m_room);
    const lk::FfiResponse answer = m_room ? m_core.request(request) : lk::FfiResponse();
    if (answer.has_disconnect())
        m_leaveId = answer.disconnect().async_id();
    else
        deleteLater();
}

void RoomConnection::tell()
{
    m_state.others = m_others.all();
    if (const auto listener = onChange)                     // it may leave
        listener(m_state);
}
