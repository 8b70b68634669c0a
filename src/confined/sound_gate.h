#pragma once

// The desktop's sound server does whatever its clients ask: it loads libraries, and hears what other programs play. So a process
// stands between it and a small program that may be taken over later.
void openSoundGate();                               // before the server is connected
void closeSoundGate(bool mayRecord = false);        // before a stranger is heard: from now on the connections are good for sound alone
