#pragma once

#include "call_camera.h"
#include "platform/room/media_room.h"
#include "platform/room/media_rooms.h"
#include "utils/timer.h"

#include <list>

// The sound and the picture of the current call: its media room, and the camera that feeds it.
class CallMedia : public QObject
{
    Q_OBJECT

public:
    CallMedia(MediaRooms &rooms, Cameras &cameras);

    MediaRooms::Lack lack() { return m_rooms.lack(); }
    bool hasRoom() const { return m_room != nullptr; }      // from the beginning of the join on
    bool hasJoined() const { return roomState().connection != MediaRoom::Connection::connecting; }
    QCoro::Task<> join(QString address, QString token);     // throws RoomError; leave() follows then, too
    void leave();                                           // microphone and camera are off at once

    // What the user wants; it holds while there is a room.
    void reset(bool isCameraEnabled);
    bool micEnabled() const { return m_micEnabled; }
    bool cameraEnabled() const { return m_cameraEnabled; }
    void toggleMic();
    void toggleCamera();

    MediaRoom::State roomState() const { return m_room ? m_room->state() : MediaRoom::State(); }
    bool hasOwnPicture() const { return m_camera.hasPicture(); }
    void showOwnIn(QVideoSink *view) { m_ownView = view; }
    void showOtherIn(QVideoSink *view, QSize size);

signals:
    void changed();
    void roomChanged();
    void cameraFailed();

private:
    struct LeavingRoom
    {
        std::unique_ptr<MediaRoom> room;
        Timer departure;
    };

    void applyWishes();
    void applyAudioRoute();
    void pass(const QVideoFrame &picture);

    MediaRooms &m_rooms;
    CallCamera m_camera;
    bool m_micEnabled = true;
    bool m_cameraEnabled = true;
    std::optional<bool> m_speakerOverride;                  // the output stays where it was when the camera is toggled
    QPointer<QVideoSink> m_ownView;
    QPointer<QVideoSink> m_otherView;
    QSize m_otherSize;
    std::list<LeavingRoom> m_leaving;
    std::unique_ptr<MediaRoom> m_room;
};
