#pragma once

#include "apart/room_messages.h"
#include "media_core.h"

#include <QSize>

// Who else is in a room, and what they send. The core plays their sound by itself.
class OtherParticipants
{
public:
    explicit OtherParticipants(MediaCore &core) : m_core(core) {}

    void begin(const lk::ConnectCallback_Result &joined);
    void hear(const lk::RoomEvent &event);
    void end();                                             // the room takes no more requests

    void describe(room::News &news) const;
    MediaCore::Handle shownStream() const;                  // the first one's camera
    void setShownSize(QSize size);

private:
    struct Publication
    {
        lk::TrackPublicationInfo info;
        MediaCore::Handle handle = 0;
        MediaCore::Handle stream = 0;                       // of a camera whose pictures reach us
    };
    struct Person
    {
        QList<Publication> publications;
        bool isSpeaking = false;
        bool isConnectionWeak = false;

        const Publication *camera() const;
    };

    void add(const lk::OwnedParticipant &participant);
    void add(const std::string &identity, const lk::OwnedTrackPublication &publication);
    void remove(const std::string &identity);
    void subscribe(const std::string &identity, const lk::OwnedTrack &track);
    void unsubscribe(Publication *publication);
    void setMuted(const std::string &identity, const std::string &sid, bool isMuted);
    Publication *find(const std::string &identity, const std::string &sid);
    void askForSize();

    MediaCore &m_core;
    std::map<std::string, Person> m_people;                 // by identity
    QSize m_shownSize;
};

inline bool isWeak(lk::ConnectionQuality quality)
{
    return quality == lk::QUALITY_POOR || quality == lk::QUALITY_LOST;
}
