#pragma once

#include "apart/picture_passage.h"
#include "apart/room_messages.h"
#include "media_core.h"

// What this side sends into a room: the microphone, which the core records itself, and the camera's pictures.
// Publishing lets a track flow even when it is muted, so none is published while it is off.
class OwnTracks
{
public:
    explicit OwnTracks(MediaCore &core) : m_core(core) {}

    void begin(MediaCore::Handle me, bool hasMicrophone);   // the room is joined
    void end() { m_me = 0; }                                // it takes no more requests
    void hear(const lk::PublishTrackCallback &event);
    void hear(const lk::RoomEvent &event);

    void setMicrophoneOn(bool isOn);
    void setCamera(const room::Wish &camera);
    void sendPicture(CallPicture picture, const unsigned char *memory);

private:
    struct Track
    {
        bool isOn = false;
        MediaCore::Handle source = 0;
        MediaCore::Handle handle = 0;
        uint64_t publishing = 0;                            // the async id, until the server has it
        std::string sid;                                    // its name there
    };

    void publishWhatIsOn();
    void publishMicrophone();
    void publishCamera();
    void publish(Track &track, const lk::TrackPublishOptions &options);
    void withdrawMutedMicrophone();
    void unpublish(const std::string &sid);
    void setOn(Track &track, bool isOn);
    void mute(const Track &track, bool isMuted);

    MediaCore &m_core;
    MediaCore::Handle m_me = 0;
    bool m_hasMicrophone = false;
    bool m_isReconnecting = false;
    Track m_microphone;
    Track m_camera;
    room::Wish m_cameraWish = {room::Wish::Camera};
};
