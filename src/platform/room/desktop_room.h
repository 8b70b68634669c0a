#pragma once

#include "media_room.h"
#include "platform/sound_server.h"
#include "room_process.h"
#include "utils/deferred.h"
#include "utils/timer.h"
#include "utils/turns.h"
#include "utils/worker.h"

#include <QPointer>
#include <QVideoFrame>
#include <QVideoSink>

// A room in a process of its own: what the others send there may end that, and nothing else. Once the call then joins again.
// A process keeps the sound server that it began with, and hears nothing when that had no microphone. Another process takes over then,
// as soon as it has joined. To the others that looks as if we had left for a moment, so it happens for nothing less.
class DesktopRoom : public MediaRoom
{
public:
    explicit DesktopRoom(Worker &worker) : m_worker(worker) { begin(); }
    ~DesktopRoom() override;

    QCoro::Task<> join(QString address, QString token) override;
    void setMicrophoneOn(bool isOn) override;
    void setCameraOn(bool isOn) override;
    void sendPicture(const QVideoFrame &picture) override;
    void showIn(QVideoSink *view, QSize size) override;

private:
    void begin();
    void wish(const room::Wish &wish);
    room::Wish possible(room::Wish wish) const;
    void hear(const DesktopSound &sound);
    void useNewSound();
    void hear(const room::News &news, RoomProcess *from);
    void hear(State state, RoomProcess *from);
    void lose(RoomProcess *process);
    bool isWanted() const;
    bool hasNoMicrophone() const { return !m_sound.server.empty() && !m_sound.hasMicrophone; }
    QCoro::Task<> joinWithSound();
    QCoro::Task<> sendPictures();
    QCoro::Task<> showPictures();

    QPointer<RoomProcess> m_process;                        // in the room
    QPointer<RoomProcess> m_next;                           // joins it
    std::map<room::Wish::Kind, room::Wish> m_wishes;        // what holds, for another process, too
    room::Place m_place = {};
    bool m_hasJoinedAgain = false;
    std::optional<SoundWatch> m_soundWatch;
    DesktopSound m_sound;                                   // now
    DesktopSound m_usedSound;                               // that the latest process has begun with; no server: it has ended
    Deferred<> m_soundIsKnown;
    Timer m_newSound;
    Deferred<> m_joined;
    QPointer<QVideoSink> m_view;
    QVideoFrame m_nextPicture;                              // to be sent after the one that is being copied
    bool m_isSending = false;
    bool m_isShowing = false;
    Worker &m_worker;
    Turns m_stay;                                           // it ends with this, also for what waits on the worker
};
