#pragma once

#include "platform/trial.h"

#include <QObject>
#include <QSize>

#include <chrono>
#include <memory>

// Plays a film or a sound.
class MediaPlayer : public QObject
{
    Q_OBJECT

public:
    struct State
    {
        bool isReady = false;               // it can be played: its length and its size are known
        bool isPlaying = false;
        bool isBuffering = false;           // it should play, and waits until it can
        bool hasEnded = false;
        std::chrono::milliseconds position{0};
        std::chrono::milliseconds duration{0};
        QSize size;                         // of the picture as it is shown; empty without one
        QString error;                      // it can't be played, or not on
        Trial::Blame blame = Trial::Surely; // for that

        bool operator==(const State &) const = default;
    };

    const State &state() const { return m_state; }

    virtual void open(const QString &path) = 0;
    virtual void open(int handle) = 0;                      // a file, or a socket that answers film::Piece; the caller keeps his
    virtual void play() = 0;
    virtual void pause() = 0;
    virtual void seek(std::chrono::milliseconds position) = 0;
    virtual void setLooping(bool isLooping) = 0;
    virtual void setVolume(double volume) = 0;              // 0 to 1
    virtual void setCovering(bool isCovering) = 0;          // the picture fills its place; else all of it is seen

signals:
    void changed();

protected:
    void set(const State &state)
    {
        if (std::exchange(m_state, state) != state)
            emit changed();
    }

private:
    State m_state;
};

class MediaPlayers
{
public:
    enum Kind { Film, SmallFilm, Sound };   // a small one is among many, in a bubble

    virtual ~MediaPlayers() = default;
    virtual std::unique_ptr<MediaPlayer> create(Kind kind) = 0;         // answers at once

    // For what the program made itself, and never for what others sent: it is heard at once.
    virtual MediaPlayers &forOwnSounds() { return *this; }
};
