#include "sound_gate.h"

#include "apart/message_socket.h"
#include "apart/small_program.h"
#include "system_calls.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <thread>
#include <utility>
#include <vector>

#include <arpa/inet.h>
#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/un.h>
#include <unistd.h>

namespace {

// PulseAudio's protocol, which PipeWire speaks, too
struct Frame
{
    std::uint32_t length, channel, offset[2], flags;        // as networks write numbers
};
struct Order                                        // how a frame without a channel begins
{
    char mark;
    std::uint32_t number;
    char markOfTag;
    std::uint32_t tag;
    char markOfVersion;
    std::uint32_t version;                          // of the first order
} __attribute__((packed));

constexpr std::uint32_t s_noChannel = ~0U, s_longestFrame = 16 << 20, s_sharesMemory = 0xff00'0000, s_hello = 8;
constexpr std::uint32_t s_allowed[] = {
    3, 4,                                           // a stream begins and ends
    s_hello, 9,                                     // whose it is
    12, 14, 41, 42, 43, 60, 72, 74,                 // it is drained, delayed, paused, flushed, begun, buffered
    20, 21, 29, 35,                                 // where it is heard
    46, 81, 82};                                    // what it is called

constexpr int s_patience = 3000;                    // ms, for a server's first word: all waits for one that hangs

int s_gate = -1;

bool readAll(int from, void *data, std::size_t size)
{
    return recv(from, data, size, MSG_WAITALL) == ssize_t(size);
}

bool writeAll(int to, const char *data, std::size_t size)
{
    while (size > 0) {
        const ssize_t written = send(to, data, size, MSG_NOSIGNAL);
        if (written <= 0)
            return false;
        data += written;
        size -= std::size_t(written);
    }
    return true;
}

void passAll(int from, int to)
{
    std::array<char, 16384> buffer;
    for (ssize_t size; (size = recv(from, buffer.data(), buffer.size(), 0)) > 0 && writeAll(to, buffer.data(), std::size_t(size));) {}
}

bool passFrame(int player, int server, const Frame &frame)
{
    std::array<char, 16384> buffer;
    std::uint32_t left = ntohl(frame.length);
    std::size_t begun = 0;
    if (ntohl(frame.channel) == s_noChannel) {
        Order order = {};
        begun = std::min<std::size_t>(left, sizeof order);
        if (!readAll(player, &order, begun) || std::ranges::find(s_allowed, ntohl(order.number)) == std::end(s_allowed))
            return false;
        if (ntohl(order.number) == s_hello)
            order.version &= ~htonl(s_sharesMemory);        // orders would go through it
        std::memcpy(buffer.data(), &order, begun);
    }
    if (left > s_longestFrame || (ntohl(frame.flags) & s_sharesMemory) || !writeAll(server, reinterpret_cast<const char *>(&frame), sizeof frame)
        || !writeAll(server, buffer.data(), begun))
        return false;
    for (left -= std::uint32_t(begun); left > 0;) {
        const std::size_t size = std::min<std::size_t>(left, buffer.size());
        if (!readAll(player, buffer.data(), size) || !writeAll(server, buffer.data(), size))
            return false;
        left -= std::uint32_t(size);
    }
    return true;
}

void passOrders(int player, int server)
{
    Frame frame;
    bool isGreeted = false;                         // what begins otherwise is no sound server: the desktop's bus, say
    while (readAll(player, &frame, sizeof frame) && (isGreeted || ntohl(frame.channel) == s_noChannel) && passFrame(player, server, frame))
        isGreeted = true;
    for (const int end : {player, server})
        shutdown(end, SHUT_RDWR);
}

[[noreturn]] void serve(int control)
{
    SystemCalls calls;
    calls.allow({SCMP_SYS(recvfrom), SCMP_SYS(shutdown), SCMP_SYS(poll), SCMP_SYS(ppoll)});
    if (!calls.allowNoOther())
        _exit(1);
    std::vector<std::thread> ways;
    char word;
    for (int player, server; receiveMessage(control, word, player) && receiveMessage(control, word, server);) {
        ways.emplace_back(passOrders, player, server);
        ways.emplace_back([player, server] {
            pollfd answer{server, POLLIN, 0};
            if (poll(&answer, 1, s_patience) > 0)
                passAll(server, player);
            for (const int end : {player, server})
                shutdown(end, SHUT_RDWR);
        });
    }
    for (std::thread &way : ways)
        way.join();
    _exit(0);
}

// Puts the gate between, and `connection` becomes the near end.
bool passThroughGate(int connection)
{
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) < 0)
        return false;
    const int kind = fcntl(connection, F_GETFL);
    fcntl(connection, F_SETFL, kind & ~O_NONBLOCK);
    const bool isTaken = sendMessage(s_gate, '+', ends[1]) && sendMessage(s_gate, '+', connection);
    fcntl(ends[0], F_SETFL, kind);
    dup3(ends[0], connection, O_CLOEXEC);
    for (const int end : ends)
        close(end);
    return isTaken;
}

} // namespace

void openSoundGate()
{
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) < 0)
        return;
    if (fork() == 0) {
        close(ends[0]);
        close(SmallProgram::socketHandle);
        serve(ends[1]);
    }
    close(ends[1]);
    s_gate = ends[0];
}

void closeSoundGate()
{
    close(std::exchange(s_gate, -1));
}

// In place of the system's: the sound server's library connects by itself. PipeWire's own protocol passes open handles.
extern "C" int connect(int socket, const sockaddr *address, socklen_t size)
{
    const int result = int(syscall(SYS_connect, socket, address, size));
    if (result < 0 || s_gate < 0 || address->sa_family != AF_UNIX)
        return result;
    if (std::strstr(reinterpret_cast<const sockaddr_un *>(address)->sun_path, "pipewire") || passThroughGate(socket))
        return result;
    errno = ECONNREFUSED;
    return -1;
}
