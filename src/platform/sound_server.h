#pragma once

// Waits until the desktop's sound server runs, where that starts on demand: whoever asks first is who starts it, and hands its
// own limits down. False where there is none. Takes its time: not on the program's thread.
bool wakeSoundServer();
