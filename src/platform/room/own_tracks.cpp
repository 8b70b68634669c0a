#include "own_tracks.h"

#include "core_pictures.h"
#include "media_room.h"

#include <QThread>

static constexpr int cameraBitRate = 800'000;

void OwnTracks::begin(MediaCore::Handle me, bool hasMicrophone)
{
    m_me = me;
    if (hasMicrophone)
        publishMicrophone();
    if (m_camera.isOn)
        publishCamera();
}

void OwnTracks::hear(const lk::PublishTrackCallback &event)
{
    for (Track *track : {&m_microphone, &m_camera}) {
        if (track->publishing != event.async_id())
            continue;
        track->publishing = 0;
        m_handles.own(event.publication().handle());
        if (event.has_error())
            qInfo("📞 A track was not published: %s", event.error().c_str());
        if (!track->isOn)
            mute(*track, true);
    }
}

// A new connection publishes the tracks again, and so lets a muted one flow. Only a change stops it; the connection isn't
// up yet.
void OwnTracks::hear(const lk::LocalTrackRepublished &event)
{
    m_handles.own(event.publication_handle());
    const Track &track = event.info().kind() == lk::KIND_AUDIO ? m_microphone : m_camera;
    if (track.isOn)
        return;
    mute(track, false);
    QThread::msleep(3);                                     // or the two may reach the server in the wrong order
    mute(track, true);
}

void OwnTracks::setMicrophoneOn(bool isOn)
{
    setOn(m_microphone, isOn);
}

void OwnTracks::setCameraOn(bool isOn)
{
    setOn(m_camera, isOn);
    if (isOn && m_me && !m_camera.handle)
        publishCamera();
}

void OwnTracks::sendPicture(const QVideoFrame &picture)
{
    if (!m_me || !m_camera.isOn || !m_camera.source || m_isSending->exchange(true))
        return;
    m_core.worker().run([&core = m_core, source = m_camera.source, picture, isSending = m_isSending] {
        const PictureForCore readable(picture);
        lk::FfiRequest request;
        lk::CaptureVideoFrameRequest &capture = *request.mutable_capture_video_frame();
        capture.set_source_handle(source);
        capture.set_timestamp_us(0);                        // now
        capture.set_rotation(lk::VIDEO_ROTATION_0);
        *capture.mutable_buffer() = readable.info();
        if (readable.isValid())
            core.request(request);                          // copies the picture before it answers
        *isSending = false;
    });
}

void OwnTracks::publishMicrophone()
{
    lk::FfiRequest source;
    source.mutable_new_audio_source()->set_type(lk::AUDIO_SOURCE_PLATFORM);
    lk::AudioSourceOptions &treatment = *source.mutable_new_audio_source()->mutable_options();
    treatment.set_echo_cancellation(true);
    treatment.set_noise_suppression(true);
    treatment.set_auto_gain_control(true);
    m_microphone.source = m_handles.own(m_core.request(source).new_audio_source().source().handle());

    lk::FfiRequest track;
    track.mutable_create_audio_track()->set_name("microphone");
    track.mutable_create_audio_track()->set_source_handle(m_microphone.source);
    m_microphone.handle = m_handles.own(m_core.request(track).create_audio_track().track().handle());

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
    source.mutable_new_video_source()->mutable_resolution()->set_width(MediaRoom::pictureSize.width());
    source.mutable_new_video_source()->mutable_resolution()->set_height(MediaRoom::pictureSize.height());
    m_camera.source = m_handles.own(m_core.request(source).new_video_source().source().handle());

    lk::FfiRequest track;
    track.mutable_create_video_track()->set_name("camera");
    track.mutable_create_video_track()->set_source_handle(m_camera.source);
    m_camera.handle = m_handles.own(m_core.request(track).create_video_track().track().handle());

    lk::TrackPublishOptions options;
    options.set_source(lk::SOURCE_CAMERA);
    options.set_video_codec(lk::VP8);
    options.set_simulcast(true);
    options.mutable_video_encoding()->set_max_bitrate(cameraBitRate);
    options.mutable_video_encoding()->set_max_framerate(MediaRoom::picturesASecond);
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

// Publishing lets a track flow even when it is muted: that waits for its end, before which nothing is sent.
void OwnTracks::setOn(Track &track, bool isOn)
{
    if (std::exchange(track.isOn, isOn) != isOn && !track.publishing)
        mute(track, !isOn);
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
