#pragma once

#include <sys/types.h>

// The small programs beside this one. Each reads what strangers send, and may die of it.
struct SmallProgram
{
    enum Name { Decoder, Player, Room };

    static constexpr int socketHandle = 0;          // its end of the socket
    static constexpr int cannotBeConfined = 3;      // its answer when it ends at once

    // Runs the one that lay there when this program started: an update may have put another one in its place.
    static SmallProgram start(Name name);
    static int mediaCore();                         // the library that Room loads, as it lay there; -1: there is none

    bool isRunning() const { return process > 0; }

    pid_t process = -1;
    int socket = -1;                                // this end, which keeps messages whole; both belong to the caller
};
