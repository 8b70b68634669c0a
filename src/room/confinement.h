#pragma once

// Strangers talk to the media core. What it could do for them is less after this.

bool hideUsersFiles();                              // from this thread, and all that it starts
bool confineToCall(bool hasSoundServer);            // from now on nobody is talked to but the network, and who is already
