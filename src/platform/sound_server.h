#pragma once

#include <string>

// Waits until the desktop's sound server runs, where that starts on demand: whoever asks first is who starts it, and hands its
// own limits down. Answers its address, none where there is none. Takes its time: not on the program's thread.
std::string wakeSoundServer();
