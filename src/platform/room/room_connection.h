#pragma once

#include "other_participants.h"
#include "own_tracks.h"

#include <QVideoSink>

// One stay in a room of the core's. A join can't be stopped, and leaving takes its time: so this outlives the call that
// began it, and deletes itself when it has left.
class RoomConnection : public MediaCore::Listener
{
public:
    explicit RoomConnection(MediaCore &core) : Listener(core), m_core(core) {}

    QCoro::Task<> join(QString address, QString token);     // throws RoomError
    void leave();
    void showIn(QVideoSink *view, QSize size);
    OwnTracks &ownTracks() { return m_own; }

    std::function<void(const MediaRoom::State &)> onChange;

private:
    QCoro::Task<> connectWithSound(QString address, QString token);
    void hear(const lk::FfiEvent &event) override;
    void see(MediaCore::Handle stream, const QVideoFrame &picture) override;
    void begin(const lk::ConnectCallback &event);
    void hearInRoom(const lk::RoomEvent &event);
    void lose();
    void disconnectRoom();
    void tell();

    MediaCore &m_core;
    CoreHandles m_handles{m_core};
    OwnTracks m_own{m_core, m_handles};
    OtherParticipants m_others{m_core, m_handles};
    MediaRoom::State m_state;
    QPointer<QVideoSink> m_view;
    Deferred<> m_joined;
    bool m_isJoining = false;
    bool m_isLeaving = false;
    std::optional<uint64_t> m_joinId;
    std::optional<uint64_t> m_leaveId;
    MediaCore::Handle m_room = 0;
    std::string m_identity;
};
