#include "other_participants.h"

const OtherParticipants::Publication *OtherParticipants::Person::camera() const
{
    const auto found = std::ranges::find_if(publications, [](const Publication &one) { return one.stream && !one.info.muted(); });
    return found == publications.end() ? nullptr : &*found;
}

void OtherParticipants::begin(const lk::ConnectCallback_Result &joined)
{
    for (const auto &other : joined.participants()) {
        add(other.participant());
        for (const lk::OwnedTrackPublication &publication : other.publications())
            add(other.participant().info().identity(), publication);
    }
}

void OtherParticipants::hear(const lk::RoomEvent &event)
{
    switch (event.message_case()) {
    case lk::RoomEvent::kParticipantConnected:
        return add(event.participant_connected().info());
    case lk::RoomEvent::kParticipantDisconnected:
        return remove(event.participant_disconnected().participant_identity());
    case lk::RoomEvent::kTrackPublished:
        return add(event.track_published().participant_identity(), event.track_published().publication());
    case lk::RoomEvent::kTrackUnpublished:
        if (Publication *gone = find(event.track_unpublished().participant_identity(), event.track_unpublished().publication_sid())) {
            unsubscribe(gone);
            QList<Publication> &all = m_people[event.track_unpublished().participant_identity()].publications;
            all.removeAt(gone - all.data());
        }
        return;
    case lk::RoomEvent::kTrackSubscribed:
        return subscribe(event.track_subscribed().participant_identity(), event.track_subscribed().track());
    case lk::RoomEvent::kTrackUnsubscribed:
        return unsubscribe(find(event.track_unsubscribed().participant_identity(), event.track_unsubscribed().track_sid()));
    case lk::RoomEvent::kTrackMuted:
        return setMuted(event.track_muted().participant_identity(), event.track_muted().track_sid(), true);
    case lk::RoomEvent::kTrackUnmuted:
        return setMuted(event.track_unmuted().participant_identity(), event.track_unmuted().track_sid(), false);
    case lk::RoomEvent::kActiveSpeakersChanged:
        for (auto &[identity, person] : m_people)
            person.isSpeaking = std::ranges::count(event.active_speakers_changed().participant_identities(), identity) > 0;
        return;
    case lk::RoomEvent::kConnectionQualityChanged:
        if (const auto person = m_people.find(event.connection_quality_changed().participant_identity()); person != m_people.end())
            person->second.isConnectionWeak = isWeak(event.connection_quality_changed().quality());
        return;
    default:
        return;
    }
}

void OtherParticipants::end()
{
    while (!m_people.empty())
        remove(m_people.begin()->first);
}

void OtherParticipants::describe(room::News &news) const
{
    news.count = 0;
    for (const auto &[identity, person] : m_people) {
        if (news.count == news.others.size())
            return;
        const auto sound = std::ranges::find_if(person.publications, [](const Publication &one) { return one.info.kind() == lk::KIND_AUDIO; });
        news.others[news.count++] = {.isMuted = sound != person.publications.end() && sound->info.muted(),
                                     .hasPicture = person.camera() != nullptr,
                                     .isSpeaking = person.isSpeaking,
                                     .isConnectionWeak = person.isConnectionWeak};
    }
}

MediaCore::Handle OtherParticipants::shownStream() const
{
    const Publication *camera = m_people.empty() ? nullptr : m_people.begin()->second.camera();
    return camera ? camera->stream : 0;
}

void OtherParticipants::setShownSize(QSize size)
{
    if (std::exchange(m_shownSize, size) != size)
        askForSize();
}

void OtherParticipants::add(const lk::OwnedParticipant &participant)
{
    m_people.try_emplace(participant.info().identity());
}

void OtherParticipants::add(const std::string &identity, const lk::OwnedTrackPublication &publication)
{
    if (const auto person = m_people.find(identity); person != m_people.end() && !find(identity, publication.info().sid()))
        person->second.publications.append({publication.info(), publication.handle().id()});
}

void OtherParticipants::remove(const std::string &identity)
{
    const auto person = m_people.find(identity);
    if (person == m_people.end())
        return;
    for (Publication &publication : person->second.publications)
        unsubscribe(&publication);
    m_people.erase(person);
}

void OtherParticipants::subscribe(const std::string &identity, const lk::OwnedTrack &track)
{
    Publication *publication = find(identity, track.info().sid());
    if (!publication || publication->info.kind() != lk::KIND_VIDEO || publication->info.source() != lk::SOURCE_CAMERA)
        return;
    unsubscribe(publication);
    lk::FfiRequest request;
    request.mutable_new_video_stream()->set_track_handle(track.handle().id());
    request.mutable_new_video_stream()->set_type(lk::VIDEO_STREAM_NATIVE);
    request.mutable_new_video_stream()->set_format(lk::I420);
    publication->stream = m_core.request(request).new_video_stream().stream().handle().id();
    askForSize();
}

void OtherParticipants::unsubscribe(Publication *publication)
{
    if (publication)
        m_core.drop(std::exchange(publication->stream, 0));
}

void OtherParticipants::setMuted(const std::string &identity, const std::string &sid, bool isMuted)
{
    if (Publication *publication = find(identity, sid))
        publication->info.set_muted(isMuted);
}

OtherParticipants::Publication *OtherParticipants::find(const std::string &identity, const std::string &sid)
{
    const auto person = m_people.find(identity);
    if (person == m_people.end())
        return nullptr;
    QList<Publication> &all = person->second.publications;
    const auto found = std::ranges::find_if(all, [&](const Publication &one) { return one.info.sid() == sid; });
    return found == all.end() ? nullptr : &*found;
}

// The server sends its smallest picture until it hears how large that is shown: before it is cut to fill its place.
void OtherParticipants::askForSize()
{
    if (m_people.empty() || m_shownSize.isEmpty())
        return;
    for (const Publication &camera : std::as_const(m_people.begin()->second.publications)) {
        if (!camera.stream)
            continue;
        const QSize size = QSize(int(camera.info.width()), int(camera.info.height())).scaled(m_shownSize, Qt::KeepAspectRatioByExpanding);
        lk::FfiRequest request;
        auto &dimension = *request.mutable_update_remote_track_publication_dimension();
        dimension.set_track_publication_handle(camera.handle);
        dimension.set_width(uint32_t(size.width()));
        dimension.set_height(uint32_t(size.height()));
        m_core.request(request);
    }
}
