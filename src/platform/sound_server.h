#pragma once

#include <string>

// Qt's multimedia, and the libraries below that, ask the sound server for its devices as soon as a camera is looked for, and wait.
// From now on they are refused on this thread, and go on without.
void waitForNoSoundServer();

// Waits until the desktop's sound server runs, where that starts on demand: whoever asks first is who starts it, and hands its
// own limits down. Answers its address, none where there is none. Takes its time: not on the program's thread.
std::string wakeSoundServer();
