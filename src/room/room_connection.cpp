#include "room_connection.h"

#include "confined/process.h"
#include "confined/sound_gate.h"
#include "confinement.h"

#include <unistd.h>

using room::News;

RoomConnection::RoomConnection(MediaCore &core) : m_core(core)
{
    m_core.onEvent = [this](const lk::FfiEvent &event) { hear(event); };
}

void RoomConnection::join(const room::Place &place)
{
    const bool hasSoundServer = place.soundServer[0] != 0;
    if (hasSoundServer)
        setenv("PULSE_SERVER", place.soundServer.data(), true);         // it doesn't see where that usually lies
    openSoundDevices(hasSoundServer);
    if (!confineToCall(hasSoundServer))                     // from now on strangers talk to it
        giveUp("the system can't confine it");
    confined::letFilesGrow(0);                              // the sound server's library has one open, which lies in memory; the log is closed
    lk::FfiRequest request;
    lk::ConnectRequest &connect = *request.mutable_connect();
    connect.set_url(place.address.data());
    connect.set_token(place.token.data());
    connect.mutable_options()->set_auto_subscribe(true);
    connect.mutable_options()->set_adaptive_stream(true);
    connect.mutable_options()->set_dynacast(true);
    connect.mutable_options()->set_single_peer_connection(false);       // servers of every version know two connections
    const lk::FfiResponse answer = m_core.request(request);
    if (!answer.has_connect())
        giveUp("the media core refuses to connect");
    m_joinId = answer.connect().async_id();
}

void RoomConnection::leave()
{
    lose();
    lk::FfiRequest request;
    request.mutable_disconnect()->set_room_handle(m_room);
    const lk::FfiResponse answer = m_room ? m_core.request(request) : lk::FfiResponse();
    if (!answer.has_disconnect())
        _exit(0);
    m_leaveId = answer.disconnect().async_id();
}

// From now on the core records and plays by itself, free of echo and noise.
void RoomConnection::openSoundDevices(bool hasSoundServer)
{
    lk::FfiRequest request;
    request.mutable_new_platform_audio();
    const int microphones = m_core.request(request).new_platform_audio().platform_audio().info().recording_device_count();
    m_state.lacksMicrophone = microphones <= (hasSoundServer ? 1 : 0);      // the first one is whatever the server would choose
    closeSoundGate(!m_state.lacksMicrophone);
}

void RoomConnection::hear(const lk::FfiEvent &event)
{
    if (event.has_connect() && event.connect().async_id() == m_joinId)
        begin(event.connect());
    else if (event.has_publish_track())
        m_own.hear(event.publish_track());
    else if (event.has_room_event() && event.room_event().room_handle() == m_room)
        hearInRoom(event.room_event());
    else if (event.video_stream_event().has_frame_received() && event.video_stream_event().stream_handle() == m_others.shownStream())
        onPicture(event.video_stream_event().frame_received());
    else if (event.has_disconnect() && event.disconnect().async_id() == m_leaveId)
        _exit(0);                                           // what is still open needs no tidying
    else if (event.has_panic())
        giveUp(event.panic().message());
}

void RoomConnection::begin(const lk::ConnectCallback &event)
{
    if (!event.has_result())
        giveUp(event.error());
    m_room = event.result().room().handle().id();
    m_identity = event.result().local_participant().info().identity();
    m_others.begin(event.result());
    lk::FfiRequest ready;                                   // no event comes before this
    ready.mutable_ready_for_room_event()->set_room_handle(m_room);
    m_core.request(ready);
    m_own.begin(event.result().local_participant().handle().id(), !m_state.lacksMicrophone);
    m_state.connection = News::Connected;
    tell();
    onNews({News::Joined});
}

void RoomConnection::hearInRoom(const lk::RoomEvent &event)
{
    m_others.hear(event);
    m_own.hear(event);
    if (event.has_disconnected())
        lose();
    else if (event.has_reconnecting() && m_state.connection == News::Connected)
        m_state.connection = News::Reconnecting;
    else if (event.has_reconnected() && m_state.connection == News::Reconnecting)
        m_state.connection = News::Connected;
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
    m_state.connection = News::Disconnected;
}

void RoomConnection::tell()
{
    m_others.describe(m_state);
    onNews(m_state);
}

void RoomConnection::giveUp(const std::string &why)
{
    News news{News::Trouble};
    std::copy_n(why.begin(), std::min(why.size(), news.why.size()), news.why.begin());
    onNews(news);
    _exit(1);
}
