#pragma once

#include <array>
#include <cstdint>

// What the program and the process that is in a call for it tell each other, over a socket that keeps messages whole.
// Pictures go through memory that both see: see PicturePassage.
namespace room {

struct Wish                                         // the program's
{
    enum Kind : std::uint32_t {
        Start,                                      // thrice, with a handle each: the media core, the others' pictures, our own
        Join,                                       // a Place follows
        Microphone,
        Camera,                                     // with the size and the rate of its pictures
        Show,                                       // the others' picture in this size
        TakePicture,
        Answer,                                     // with SignOfLife
        Leave                                       // and end
    };

    Kind kind;
    std::uint32_t isOn = 0;
    std::uint32_t width = 0, height = 0, rate = 0;
};

struct Place                                        // texts that end with a zero
{
    std::array<char, 2048> address;
    std::array<char, 16384> token;
    std::array<char, 2048> soundServer;             // where the desktop has one
};

struct News                                         // the room's
{
    enum Kind : std::uint32_t { Joined, Trouble, Change, NewPicture, SignOfLife };
    enum Connection : std::uint32_t { Connecting, Connected, Reconnecting, Disconnected };
    struct Participant
    {
        std::uint8_t isMuted = 0, hasPicture = 0, isSpeaking = 0, isConnectionWeak = 0;
    };

    Kind kind;
    std::uint32_t connection = Connecting;
    std::uint32_t isConnectionWeak = 0, lacksMicrophone = 0;
    std::uint32_t count = 0;                        // of the others; a call has one
    std::array<Participant, 8> others = {};
    std::array<char, 256> why = {};                 // there is trouble; it may not end with a zero
};

} // namespace room
