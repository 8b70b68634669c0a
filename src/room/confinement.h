#pragma once

// Strangers talk to the media core. What it could do for them is less after this.

void hideFiles();                                   // this thread, and all that it starts, read the system's files alone, and write none
bool confineToCall(bool hasSoundServer);            // from now on nobody is talked to but the network, and who is already
