#pragma once

// Time as a window knows it: movements and the program's timers. It goes on while a test waits, by no more than a frame
// at once, so that nothing is missed on a busy machine; between two waits it stands still.

void followTests();                                         // from the first window on

void pass(int ms);                                          // exactly so much; before each frame everything on its way arrives
inline void settle() { pass(0); }
