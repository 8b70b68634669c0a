#pragma once

#include "media_player.h"

class OwnSound;

// Plays short WAV files that the program made itself, in its own process: another one would begin half a second later.
class OwnSoundPlayer : public MediaPlayer
{
    Q_OBJECT

public:
    OwnSoundPlayer();
    ~OwnSoundPlayer() override;

    void open(const QString &path) override;
    void open(int) override {}
    void play() override;
    void pause() override;                                  // it begins anew then
    void seek(std::chrono::milliseconds) override {}
    void setLooping(bool) override {}
    void setVolume(double volume) override { m_volume = volume; }
    void setCovering(bool) override {}

private:
    std::unique_ptr<OwnSound> m_sound;
    QString m_path;
    double m_volume = 1;
};

class OwnSoundPlayers : public MediaPlayers
{
public:
    std::unique_ptr<MediaPlayer> create(Kind) override { return std::make_unique<OwnSoundPlayer>(); }
};
