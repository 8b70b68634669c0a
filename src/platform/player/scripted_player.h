#pragma once

#include "media_player.h"

#include <QPointer>
#include <QStringList>

#include <fcntl.h>
#include <unistd.h>

// For tests: a player that does what the test says.
class ScriptedPlayer : public MediaPlayer
{
    Q_OBJECT

public:
    QString source;
    int stream = -1;                        // a copy, as a real one takes
    std::chrono::milliseconds sought{0};
    double volume = 1;
    bool isLooping = false;

    ~ScriptedPlayer() override { close(stream); }
    void open(const QString &opened) override { source = opened; }
    void open(int handle) override
    {
        source = QString::number(handle);
        stream = fcntl(handle, F_DUPFD_CLOEXEC, 0);
    }
    void play() override { change([](State &state) { state.isPlaying = true; }); }
    void pause() override { change([](State &state) { state.isPlaying = false; }); }
    void seek(std::chrono::milliseconds position) override
    {
        sought = position;
        change([=](State &state) { state.position = position; });
    }
    void setLooping(bool isWanted) override { isLooping = isWanted; }
    void setVolume(double wanted) override { volume = wanted; }
    void setCovering(bool) override {}

    template<typename F>
    void change(F change)
    {
        State now = state();
        change(now);
        set(now);
    }
};

class ScriptedPlayers : public MediaPlayers
{
public:
    QList<QPointer<ScriptedPlayer>> all;    // the newest comes last

    std::unique_ptr<MediaPlayer> create(Kind) override
    {
        auto player = std::make_unique<ScriptedPlayer>();
        all.append(player.get());
        return player;
    }
};
