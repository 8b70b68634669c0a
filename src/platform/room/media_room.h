#pragma once

#include <QCoroTask>
#include <QList>
#include <QObject>
#include <QSize>

#include <stdexcept>

class QVideoFrame;
class QVideoSink;

class RoomError : public std::runtime_error
{
public:
    explicit RoomError(const QString &why) : std::runtime_error(why.toStdString()) {}
};

// The media room of one call: it sends the microphone and the pictures that it is given, plays the others' sound and
// shows their picture. When this object is gone the room is left, also one that is still being joined.
class MediaRoom : public QObject
{
    Q_OBJECT

public:
    struct Participant
    {
        bool isMuted = false;                               // has a microphone, and switched it off
        bool hasPicture = false;                            // its camera is on, and reaches us
        bool isSpeaking = false;
        bool isConnectionWeak = false;                      // poor, or lost

        bool operator==(const Participant &) const = default;
    };
    enum class Connection { connecting, connected, reconnecting, disconnected };
    struct State
    {
        QList<Participant> others;                          // who connects anew is missing for a moment
        Connection connection = Connection::connecting;
        bool isConnectionWeak = false;                      // our own
        bool lacksMicrophone = false;                       // the machine has none

        bool operator==(const State &) const = default;
    };

    static constexpr QSize pictureSize{960, 540};           // what is sent at most
    static constexpr int picturesASecond = 25;

    const State &state() const { return m_state; }

    virtual QCoro::Task<> join(QString address, QString token) = 0;     // once; throws RoomError
    // Both are off at first. What is set before the join holds from the join on.
    virtual void setMicrophoneOn(bool isOn) = 0;
    virtual void setCameraOn(bool isOn) = 0;
    virtual void setSpeakerphoneOn(bool isOn) {}            // off: the earpiece, where there is one
    virtual void sendPicture(const QVideoFrame &picture) = 0;
    // Where the other side's picture goes; its size there, in pixels, decides which quality the server sends.
    virtual void showIn(QVideoSink *view, QSize size) = 0;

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
