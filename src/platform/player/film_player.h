#pragma once

#include "film_process.h"
#include "own_sound_player.h"
#include "platform/sound_server.h"

// Plays each film or sound in a process of its own.
class FilmPlayer : public MediaPlayer
{
    Q_OBJECT

public:
    FilmPlayer(MediaPlayers::Kind kind, std::shared_ptr<PlayerProgram> program);
    ~FilmPlayer() override;

    void open(const QString &path) override;
    void open(int handle) override;
    void play() override { setPaused(false); }
    void pause() override { setPaused(true); }
    void seek(std::chrono::milliseconds position) override;
    void setLooping(bool isLooping) override;
    void setVolume(double volume) override;
    void setCovering(bool isCovering) override;

    // Where it is seen, and how many pixels there are. The last to say so counts.
    void showIn(const QObject *place, const QSize &size);
    std::shared_ptr<FilmPictures> pictures() const { return m_process ? m_process->pictures() : nullptr; }

signals:
    void pictured();                        // there is a new one

private:
    void read(int handle);
    std::unique_ptr<FilmProcess> start(std::chrono::milliseconds position);
    void tell(const film::Command &command);
    void setPaused(bool isPaused);
    void becomeLoud();
    void waitForSound();
    void followSuccessor();
    void follow();
    void draw();

    const MediaPlayers::Kind m_kind;
    const std::shared_ptr<PlayerProgram> m_program;
    int m_source = -1;
    std::unique_ptr<FilmProcess> m_process;
    std::unique_ptr<FilmProcess> m_successor;               // with sound, which the first one has not
    bool m_hasLostSound = false;            // its server has ended
    std::optional<SoundWatch> m_soundWatch;                 // while it plays without it
    std::chrono::milliseconds m_start{0};
    bool m_isWanted = false;                // to play
    bool m_isLooping = false;
    bool m_isCovering = false;
    double m_volume = 1;
    const QObject *m_place = nullptr;
    QSize m_placeSize;
};

class FilmPlayers : public MediaPlayers
{
public:
    std::unique_ptr<MediaPlayer> create(Kind kind) override { return std::make_unique<FilmPlayer>(kind, m_program); }
    MediaPlayers &forOwnSounds() override { return m_ownSounds; }

private:
    const std::shared_ptr<PlayerProgram> m_program = std::make_shared<PlayerProgram>();
    OwnSoundPlayers m_ownSounds;
};
