#pragma once

#include "media_core.h"

#include <atomic>

// What this side sends into a room: the microphone, which the core records itself, and the camera's pictures.
// Publishing lets a track flow even when it is muted, so none is published while it is off.
class OwnTracks
{
public:
    OwnTracks(MediaCore &core, CoreHandles &handles) : m_core(core), m_handles(handles) {}

    void begin(MediaCore::Handle me, bool hasMicrophone);   // the room is joined
    void end() { m_me = 0; }                                // it takes no more requests
    void hear(const lk::PublishTrackCallback &event);
    void hear(const lk::RoomEvent &event);

    void setMicrophoneOn(bool isOn);
    void setCameraOn(bool isOn);
    void sendPicture(const QVideoFrame &picture);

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
    CoreHandles &m_handles;
    MediaCore::Handle m_me = 0;
    bool m_hasMicrophone = false;
    bool m_isReconnecting = false;
    Track m_microphone;
    Track m_camera;
    const std::shared_ptr<std::atomic_bool> m_isSending = std::make_shared<std::atomic_bool>(false);
};
