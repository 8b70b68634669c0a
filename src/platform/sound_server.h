#pragma once

#include <QtGlobal>

#include <functional>
#include <memory>
#include <string>

// Qt's multimedia, and the libraries below that, ask the sound server for its devices as soon as a camera is looked for, and wait.
// From now on they are refused on this thread, and go on without.
void waitForNoSoundServer();

struct DesktopSound
{
    std::string server;                                     // its address; none while no server answers
    bool hasMicrophone = false;
};

// Tells what the desktop's sound server has, as long as this lives: at first, whenever another one has started, and when the first
// microphone has come or the last one has gone. Where a server starts on demand it starts now: whoever asks first hands it limits.
// A Bluetooth headset gives up good sound for its microphone, and so has none until somebody calls. Where there is no other
// microphone, this is somebody who calls, unless it is there only to listen.
class SoundWatch
{
public:
    enum Purpose { Call, Listening };

    explicit SoundWatch(std::function<void(const DesktopSound &)> tell, Purpose purpose = Call);
    ~SoundWatch();
    Q_DISABLE_COPY_MOVE(SoundWatch)

private:
    class Follower;
    const std::shared_ptr<Follower> m_follower;
};
