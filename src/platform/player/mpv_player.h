#pragma once

#include "mpv_core.h"
#include "utils/timer.h"
#include "utils/worker.h"

// A player with everything that films and sounds of others come in.
class MpvPlayer : public MediaPlayer
{
    Q_OBJECT

public:
    MpvPlayer(MediaPlayers::Kind kind, Worker &worker);
    ~MpvPlayer() override;

    void open(const QString &source) override;
    void open(int handle) override;
    void play() override { setPaused(false); }
    void pause() override { setPaused(true); }
    void seek(std::chrono::milliseconds position) override;
    void setLooping(bool isLooping) override;
    void setVolume(double volume) override;
    void setCovering(bool isCovering) override;

    // A film is read when there is something that draws it: else its picture would stay black.
    std::shared_ptr<MpvCore> core() const { return m_core; }
    void setDrawn();

signals:
    void cored();

private:
    QCoro::Task<> prepare(Worker *worker);
    void begin(const std::shared_ptr<MpvCore> &core);
    void load();
    bool readAsMatroska();                  // false when that was tried, too
    void read(const QByteArray &source, const QByteArray &formats, int mostStreams);
    void setPaused(bool isPaused);
    void setProperty(const char *name, const QByteArray &value);
    void command(std::initializer_list<QByteArray> words);
    void takeEvents();
    void take(const mpv_event_property &property, State &state);
    void askForEnd();
    void setRead(bool isRead, State &state);
    static void wake(void *player);

    const MediaPlayers::Kind m_kind;
    std::shared_ptr<MpvCore> m_core;
    std::optional<SoundBeginning> m_beginning;
    bool m_isDrawn = false;
    QString m_source;                       // to be read once that is possible
    QByteArray m_opened;                    // what may still turn out to be Matroska
    QList<std::pair<QByteArray, QByteArray>> m_waiting;             // properties, until there is an engine
    std::optional<std::chrono::milliseconds> m_start;
    bool m_isWanted = false;                // to play
    bool m_isSilent = false;
    bool m_isRead = false;                  // to its end
    Timer m_end;
};

class MpvPlayers : public MediaPlayers
{
public:
    std::unique_ptr<MediaPlayer> create(Kind kind) override;

private:
    Worker m_worker;                        // makes the engines, which takes its time
};
