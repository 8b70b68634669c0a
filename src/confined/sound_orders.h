#pragma once

#include <atomic>
#include <vector>

// What a program asks of the desktop's sound server, in PulseAudio's protocol, which PipeWire speaks, too.
namespace sound {

enum Rights : char {
    Everything,                                     // but memory that both see: orders would go through it
    Playing,
    Calling                                         // plays, and records what the desktop has chosen for that
};

bool isGreeting(const std::vector<char> &order);

// The server answers what goes too far as if it knew no such thing, and the program goes on. It has a certain number of streams for all
// programs: `streams` are those that this connection has.
void limit(std::vector<char> &order, Rights rights, std::atomic<int> &streams);
void follow(std::vector<char> &answer, std::atomic<int> &streams);         // the server's

} // namespace sound
