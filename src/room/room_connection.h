#pragma once

#include "other_participants.h"
#include "own_tracks.h"

#include <functional>
#include <optional>

// The stay in a room of the core's.
class RoomConnection
{
public:
    explicit RoomConnection(MediaCore &core);

    void join(const room::Place &place);
    void leave();                                           // and end: a join can't be stopped, but the process can
    void setShownSize(QSize size) { m_others.setShownSize(size); }
    OwnTracks &ownTracks() { return m_own; }

    std::function<void(const room::News &)> onNews;
    std::function<void(const lk::VideoFrameReceived &)> onPicture;

private:
    void openSoundDevices(bool hasSoundServer);
    void hear(const lk::FfiEvent &event);
    void begin(const lk::ConnectCallback &event);
    void hearInRoom(const lk::RoomEvent &event);
    void lose();
    void tell();
    [[noreturn]] void giveUp(const std::string &why);

    MediaCore &m_core;
    OwnTracks m_own{m_core};
    OtherParticipants m_others{m_core};
    room::News m_state{room::News::Change};
    std::optional<uint64_t> m_joinId;
    std::optional<uint64_t> m_leaveId;
    MediaCore::Handle m_room = 0;
    std::string m_identity;
};
