#pragma once

#include <vector>

// What a program asks of the desktop's sound server, in PulseAudio's protocol, which PipeWire speaks, too.
namespace sound {

enum Rights : char {
    Everything,                                     // but memory that both see: orders would go through it
    Playing,
    Calling                                         // plays, and records what the desktop has chosen for that
};

bool isGreeting(const std::vector<char> &order);

// The server answers what goes too far as if it knew no such thing, and the program goes on.
void limit(std::vector<char> &order, Rights rights);

} // namespace sound
