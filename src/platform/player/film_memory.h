#pragma once

#include "mpv_library.h"

#include <memory>
#include <thread>

// Watches what the program takes, as long as anybody keeps it; on any thread. A film of some KB may want gigabytes, a chat
// shows dozens at once, and an engine that still reads one can't be stopped: so beyond a bound, whatever unpacks films gets
// small pieces alone. Films that have what they need play on.
std::shared_ptr<std::jthread> watchFilmMemory(const MpvLibrary &mpv);

// A sound that is being opened wants one large piece, and gets it beyond the bound, too. It needs the engine's library.
class SoundBeginning
{
public:
    SoundBeginning();
    SoundBeginning(const SoundBeginning &) = delete;
    SoundBeginning &operator=(const SoundBeginning &) = delete;
    ~SoundBeginning();
};

void setMostMemoryWithFilms(qint64 bytes);      // for tests; 0 = what suits the machine
