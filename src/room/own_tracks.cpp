#include "own_tracks.h"

static constexpr int cameraBitRate = 800'000;

void OwnTracks::begin(MediaCore::Handle me, bool hasMicrophone)
{
    m_me = me;
    m_hasMicrophone = hasMicrophone;
    publishWhatIsOn();
}

void OwnTracks::hear(const lk::PublishTrackCallback &event)
{
    for (Track *track : {&m_microphone, &m_camera}) {
        if (track->publishing != event.async_id())
            continue;
        track->publishing = 0;
        if (event.has_error()) {
            qInfo("📞 A track was not published: %s", event.error().c_str());
            *track = {.isOn = track->isOn};                 // it is tried anew when something has changed
            continue;
        }
        track->sid = event.publication().info().sid();
        if (!track->isOn)
            mute(*track, true);
    }
}

// A new connection publishes all tracks again, after which a muted microphone would be heard. So it is withdrawn before
// that, or, when the core was quicker, right after.
void OwnTracks::hear(const lk::RoomEvent &event)
{
    if (event.has_reconnecting() || event.has_reconnected())
        m_isReconnecting = event.has_reconnecting();
    if (event.has_local_track_republished()) {
        const lk::LocalTrackRepublished &again = event.local_track_republished();
        if (again.previous_sid() == m_microphone.sid)
            m_microphone.sid = again.info().sid();
        else if (again.info().kind() == lk::KIND_AUDIO)
            unpublish(again.info().sid());
    }
    withdrawMutedMicrophone();
    if (event.has_reconnected())
        publishWhatIsOn();
}

void OwnTracks::setMicrophoneOn(bool isOn)
{
    setOn(m_microphone, isOn);
}

void OwnTracks::setCamera(const room::Wish &camera)
{
    m_cameraWish = camera;
    setOn(m_camera, camera.isOn);
}

void OwnTracks::sendPicture(CallPicture picture, const unsigned char *memory)
{
    if (!m_me || !m_camera.isOn || !m_camera.source || !picture.isPossible())
        return;
    lk::FfiRequest request;
    lk::CaptureVideoFrameRequest &capture = *request.mutable_capture_video_frame();
    capture.set_source_handle(m_camera.source);
    capture.set_timestamp_us(0);                            // now
    capture.set_rotation(lk::VIDEO_ROTATION_0);
    lk::VideoBufferInfo &buffer = *capture.mutable_buffer();
    buffer.set_type(picture.kind == CallPicture::RGBA ? lk::RGBA : picture.kind == CallPicture::NV12 ? lk::NV12 : lk::I420);
    buffer.set_width(picture.width);
    buffer.set_height(picture.height);
    buffer.set_data_ptr(reinterpret_cast<uint64_t>(memory));
    buffer.set_stride(uint32_t(picture.planes()[0].rowSize));
    for (const CallPicture::Plane &plane : picture.planes()) {
        if (picture.kind == CallPicture::RGBA || plane.rows == 0)
            continue;
        auto &component = *buffer.add_components();
        component.set_data_ptr(reinterpret_cast<uint64_t>(memory + plane.start));
        component.set_stride(uint32_t(plane.rowSize));
        component.set_size(uint32_t(plane.rowSize * plane.rows));           // exactly: the core gives up otherwise
    }
    m_core.request(request);                                // copies the picture before it answers
}

void OwnTracks::publishWhatIsOn()
{
    if (m_me && m_hasMicrophone && m_microphone.isOn && !m_microphone.handle)
        publishMicrophone();
    if (m_me && m_camera.isOn && !m_camera.handle)
        publishCamera();
}

void OwnTracks::publishMicrophone()
{
    lk::FfiRequest source;
    source.mutable_new_audio_source()->set_type(lk::AUDIO_SOURCE_PLATFORM);
    lk::AudioSourceOptions &treatment = *source.mutable_new_audio_source()->mutable_options();
    treatment.set_echo_cancellation(true);
    treatment.set_noise_suppression(true);
    treatment.set_auto_gain_control(true);
    m_microphone.source = m_core.request(source).new_audio_source().source().handle().id();

    lk::FfiRequest track;
    track.mutable_create_audio_track()->set_name("microphone");
    track.mutable_create_audio_track()->set_source_handle(m_microphone.source);
    m_microphone.handle = m_core.request(track).create_audio_track().track().handle().id();

    lk::TrackPublishOptions options;
    options.set_source(lk::SOURCE_MICROPHONE);
    options.set_dtx(true);
    options.set_red(true);
    options.set_preconnect_buffer(false);
    publish(m_microphone, options);
}

void OwnTracks::publishCamera()
{
    lk::FfiRequest source;
    source.mutable_new_video_source()->set_type(lk::VIDEO_SOURCE_NATIVE);
    source.mutable_new_video_source()->mutable_resolution()->set_width(m_cameraWish.width);
    source.mutable_new_video_source()->mutable_resolution()->set_height(m_cameraWish.height);
    m_camera.source = m_core.request(source).new_video_source().source().handle().id();

    lk::FfiRequest track;
    track.mutable_create_video_track()->set_name("camera");
    track.mutable_create_video_track()->set_source_handle(m_camera.source);
    m_camera.handle = m_core.request(track).create_video_track().track().handle().id();

    lk::TrackPublishOptions options;
    options.set_source(lk::SOURCE_CAMERA);
    options.set_video_codec(lk::VP8);
    options.set_simulcast(true);
    options.mutable_video_encoding()->set_max_bitrate(cameraBitRate);
    options.mutable_video_encoding()->set_max_framerate(m_cameraWish.rate);
    publish(m_camera, options);
}

void OwnTracks::publish(Track &track, const lk::TrackPublishOptions &options)
{
    if (!track.handle)
        return;
    lk::FfiRequest request;
    request.mutable_publish_track()->set_local_participant_handle(m_me);
    request.mutable_publish_track()->set_track_handle(track.handle);
    *request.mutable_publish_track()->mutable_options() = options;
    track.publishing = m_core.request(request).publish_track().async_id();
}

void OwnTracks::withdrawMutedMicrophone()
{
    if (m_isReconnecting && !m_microphone.isOn && !m_microphone.sid.empty())
        unpublish(std::exchange(m_microphone, {}).sid);
}

void OwnTracks::unpublish(const std::string &sid)
{
    if (!m_me)
        return;
    lk::FfiRequest request;
    request.mutable_unpublish_track()->set_local_participant_handle(m_me);
    request.mutable_unpublish_track()->set_track_sid(sid);
    request.mutable_unpublish_track()->set_stop_on_unpublish(true);
    m_core.request(request);
}

void OwnTracks::setOn(Track &track, bool isOn)
{
    if (std::exchange(track.isOn, isOn) != isOn && !track.publishing)      // then it is muted when that is done
        mute(track, !isOn);
    publishWhatIsOn();
    withdrawMutedMicrophone();
}

void OwnTracks::mute(const Track &track, bool isMuted)
{
    if (!m_me || !track.handle)
        return;
    lk::FfiRequest request;
    request.mutable_local_track_mute()->set_track_handle(track.handle);
    request.mutable_local_track_mute()->set_mute(isMuted);
    m_core.request(request);
}
