#include "call_media.h"

#include "services/calls/call_log.h"

using namespace std::chrono_literals;

static constexpr milliseconds departureDelay = 700ms;       // lets the room hear first that the microphone is off

CallMedia::CallMedia(MediaRooms &rooms, Cameras &cameras) : m_rooms(rooms), m_camera(cameras)
{
    connect(&m_camera, &CallCamera::changed, this, &CallMedia::changed);
    connect(&m_camera, &CallCamera::pictureTaken, this, &CallMedia::pass);
    connect(&m_camera, &CallCamera::failed, this, [this] {
        toggleCamera();
        emit cameraFailed();
    });
}

QCoro::Task<> CallMedia::join(QString address, QString token)
{
    m_room = m_rooms.create();
    connect(m_room.get(), &MediaRoom::changed, this, &CallMedia::roomChanged);
    m_room->showIn(m_otherView, m_otherSize);
    applyWishes();
    applyAudioRoute();
    return m_room->join(address, token);
}

void CallMedia::leave()
{
    m_camera.setOn(false);
    std::unique_ptr<MediaRoom> room = std::move(m_room);
    if (!room)
        return;
    disconnect(room.get(), nullptr, this, nullptr);
    room->setMicrophoneOn(false);
    room->setCameraOn(false);
    room->showIn(nullptr, {});
    if (room->state().connection == MediaRoom::Connection::connecting)
        return;                                             // nobody has heard us there
    const auto leaving = m_leaving.emplace(m_leaving.end());
    leaving->room = std::move(room);
    leaving->departure.start(departureDelay, [this, leaving] { m_leaving.erase(leaving); });
}

void CallMedia::reset(bool isCameraEnabled)
{
    m_micEnabled = true;
    m_cameraEnabled = isCameraEnabled;
    m_speakerOverride.reset();
}

void CallMedia::toggleMic()
{
    m_micEnabled = !m_micEnabled;
    applyWishes();
    emit changed();
}

void CallMedia::toggleCamera()
{
    m_speakerOverride = m_speakerOverride.value_or(m_cameraEnabled);
    m_cameraEnabled = !m_cameraEnabled;
    applyWishes();
    emit changed();
}

void CallMedia::showOtherIn(QVideoSink *view, QSize size)
{
    m_otherView = view;
    m_otherSize = size;
    if (m_room)
        m_room->showIn(view, size);
}

void CallMedia::applyWishes()
{
    if (!m_room)
        return;
    m_room->setMicrophoneOn(m_micEnabled);
    m_room->setCameraOn(m_cameraEnabled);
    m_camera.setOn(m_cameraEnabled);
}

void CallMedia::applyAudioRoute()
{
    const bool isOnSpeaker = m_speakerOverride.value_or(m_cameraEnabled);
    m_room->setSpeakerphoneOn(isOnSpeaker);
    printCallStep(isOnSpeaker ? QStringLiteral("Speaker: ON") : QStringLiteral("Speaker: OFF (earpiece)"));
}

void CallMedia::pass(const QVideoFrame &picture)
{
    if (m_room)
        m_room->sendPicture(picture);
    if (m_ownView)
        m_ownView->setVideoFrame(picture);
}
