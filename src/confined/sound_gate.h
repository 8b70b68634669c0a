#pragma once

// The desktop's sound server does whatever its clients ask: it records, too, and loads libraries. So a process stands between it
// and a player, which lets through what it takes to be heard. The player may be taken over later.
void openSoundGate();                               // before the server is connected
void closeSoundGate();                              // connections stay
