#pragma once

#include "platform/microphone/audio_input.h"
#include "platform/player/media_player.h"
#include "providers/media/audio_focus.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QPointF>

// Records one voice message after the other. While the microphone's button is held, letting go sends what was said; a
// recording that was locked goes on alone, and can be listened to before it is sent. Whatever else ends a recording keeps
// it for that.
class VoiceRecorder : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY changed)
    Q_PROPERTY(bool isRunning READ isRunning NOTIFY changed)                // the microphone hears
    Q_PROPERTY(bool isLocked READ isLocked NOTIFY changed)
    Q_PROPERTY(bool isPreviewing READ isPreviewing NOTIFY changed)
    Q_PROPERTY(bool isNearCancel READ isNearCancel NOTIFY changed)          // the pointer, on its way there
    Q_PROPERTY(bool isNearLock READ isNearLock NOTIFY changed)
    Q_PROPERTY(int seconds READ seconds NOTIFY changed)
    Q_PROPERTY(QList<qreal> levels READ levels NOTIFY heard)                // 0 to 1, one every 100 ms
    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY played)
    Q_PROPERTY(qreal position READ position NOTIFY played)                  // in milliseconds
    Q_PROPERTY(qreal progress READ progress NOTIFY played)                  // 0 to 1

public:
    struct Ports
    {
        AudioInput &microphone;
        MediaPlayers &players;
        AudioFocus &focus;
        QString folder;                     // for what is recorded
    };
    explicit VoiceRecorder(const Ports &ports) : m_ports(ports) {}
    ~VoiceRecorder() override;

    // Where the pointer that holds the button has come, seen from where it was pressed.
    enum Place { Here, NearCancel, NearLock, NearBoth, Cancel, Lock };
    static Place placeOf(QPointF offset);

    void begin();
    void follow(QPointF offset);
    void release();
    Q_INVOKABLE void lock();
    Q_INVOKABLE void preview();             // ends the recording
    Q_INVOKABLE void rest();                // nobody sees it any more: it neither hears nor sounds
    Q_INVOKABLE void send();
    Q_INVOKABLE void cancel();              // what was recorded is thrown away
    Q_INVOKABLE void togglePlayback();
    Q_INVOKABLE void seek(qreal fraction);

    bool isOpen() const { return m_phase != Closed; }
    bool isRunning() const { return m_isRunning; }
    bool isLocked() const { return m_isLocked; }
    bool isPreviewing() const { return m_phase == Previewing; }
    bool isNearCancel() const { return m_place == NearCancel || m_place == NearBoth; }
    bool isNearLock() const { return m_place == NearLock || m_place == NearBoth; }
    int seconds() const { return m_seconds; }
    const QList<qreal> &levels() const { return m_levels; }
    bool isPlaying() const { return m_player && m_player->state().isPlaying && !m_player->state().hasEnded; }
    qreal position() const { return m_player ? qreal(m_player->state().position.count()) : 0; }
    qreal progress() const;

signals:
    void changed();
    void heard();
    void played();
    void recorded(const QString &path);     // it is to be sent; the file belongs to whoever does
    void failed();                          // the microphone can't be used
    void cutOff();                          // the disk is full: what there is of it, if anything, can be listened to

private:
    enum Phase { Closed, Recording, Ending, Previewing };

    QCoro::Task<> record();
    void takeLevel();
    QCoro::Task<> finish(bool isSent);      // else it can be listened to
    void stopTimers();
    void handOver();
    void close();                           // what was recorded is lost
    static QCoro::Task<> discard(std::unique_ptr<AudioRecording> recording, QString path);
    void openPlayer();
    void followPlayer();
    void closePlayer();

    const Ports m_ports;
    Phase m_phase = Closed;
    QString m_path;
    bool m_isRunning = false;
    bool m_isLocked = false;
    Place m_place = Here;
    int m_seconds = 0;
    QList<qreal> m_levels;
    Timer m_sampling;
    Timer m_counting;
    Turns m_turns;                          // moves on with every begin and end of a recording
    std::unique_ptr<AudioRecording> m_recording;
    std::unique_ptr<MediaPlayer> m_player;
    bool m_hasEnded = false;                // the player, and was told of it
};
