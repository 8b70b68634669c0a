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

// The server has a certain number of streams for all programs. These are a connection's, and end with it.
class Streams
{
public:
    Streams() = default;
    Streams(const Streams &) = delete;
    ~Streams() { s_all -= m_own; }

    bool begin();                                   // another one; not when this program has enough, over all its connections
    void end();

private:
    static inline std::atomic<int> s_all = 0;
    std::atomic<int> m_own = 0;
};

// The server answers what goes too far as if it knew no such thing, and the program goes on.
void limit(std::vector<char> &order, Rights rights, Streams &streams);
void follow(std::vector<char> &answer, Streams &streams);         // the server's

} // namespace sound
