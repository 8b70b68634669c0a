#include "sound_gate.h"

#include "apart/message_socket.h"
#include "apart/small_program.h"
#include "process.h"
#include "sound_orders.h"
#include "system_calls.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdint>
#include <cstring>
#include <memory>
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

struct Frame
{
    std::uint32_t length, channel, offset[2], flags;        // as networks write numbers
};

constexpr std::uint32_t s_noChannel = ~0U, s_longestFrame = 16 << 20, s_sharesMemory = 0xff00'0000;

constexpr int s_patience = 3000;                    // ms, for a server's first word: all waits for one that hangs

int s_gate = -1;
std::atomic s_rights = sound::Everything;           // of the gate's process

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

// Sound, and between it orders and their answers. Each goes on as one piece, which wakes the other side once.
void pass(int from, int to, bool isServer, const std::shared_ptr<sound::Streams> &streams)
{
    std::vector<char> content;
    bool isGreeted = isServer;                      // what begins otherwise is no sound server: the desktop's bus, say
    for (Frame frame; readAll(from, &frame, sizeof frame);) {
        const bool isOrder = frame.channel == s_noChannel;
        if (ntohl(frame.length) > s_longestFrame || (ntohl(frame.flags) & s_sharesMemory))
            break;
        content.resize(ntohl(frame.length));
        if (!readAll(from, content.data(), content.size()))
            break;
        isGreeted = isGreeted || (isOrder && sound::isGreeting(content) && s_rights == sound::Everything);
        if (!isGreeted)
            break;
        if (isOrder && isServer)
            sound::follow(content, *streams);
        else if (isOrder)
            sound::limit(content, s_rights, *streams);
        frame.length = htonl(std::uint32_t(content.size()));
        const auto *head = reinterpret_cast<const char *>(&frame);
        content.insert(content.begin(), head, head + sizeof frame);
        if (!writeAll(to, content.data(), content.size()))
            break;
    }
    for (const int end : {from, to})
        shutdown(end, SHUT_RDWR);
}

[[noreturn]] void serve(int control)
{
    confined::endWithParent();                      // also when a server hangs
    SystemCalls calls;
    calls.allow({SCMP_SYS(recvfrom), SCMP_SYS(shutdown), SCMP_SYS(poll), SCMP_SYS(ppoll)});
    if (!calls.allowNoOther())
        _exit(1);
    std::vector<std::thread> ways;
    sound::Rights rights = sound::Playing;
    for (int client, server; receiveMessage(control, rights, client) && client >= 0 && receiveMessage(control, rights, server);) {
        const auto streams = std::make_shared<sound::Streams>();
        ways.emplace_back(pass, client, server, false, streams);
        ways.emplace_back([client, server, streams] {
            pollfd answer{server, POLLIN, 0};
            if (poll(&answer, 1, s_patience) <= 0)
                shutdown(server, SHUT_RDWR);
            pass(server, client, true, streams);
        });
    }
    s_rights = rights;
    close(control);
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
    const bool isTaken = sendMessage(s_gate, sound::Everything, ends[1]) && sendMessage(s_gate, sound::Everything, connection);
    fcntl(ends[0], F_SETFL, kind);
    dup3(ends[0], connection, O_CLOEXEC);
    for (const int end : ends)
        close(end);
    return isTaken;
}

// One on another machine takes its time.
bool isConnected(int socket)
{
    pollfd state{socket, POLLOUT, 0};
    int error = 0;
    socklen_t size = sizeof error;
    return poll(&state, 1, s_patience) > 0 && getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

} // namespace

void openSoundGate()
{
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) < 0)
        _exit(1);                                   // or all would go around it
    if (fork() == 0) {
        close(ends[0]);
        close(SmallProgram::socketHandle);
        serve(ends[1]);
    }
    close(ends[1]);
    s_gate = ends[0];
}

void closeSoundGate(bool mayRecord)
{
    char end;
    signal(SIGCHLD, SIG_IGN);                       // the gate ends with the sound server: nobody needs to hear of it
    if (sendMessage(s_gate, mayRecord ? sound::Calling : sound::Playing))
        recv(s_gate, &end, sizeof end, 0);          // comes when that holds
    close(std::exchange(s_gate, -1));
}

// In place of the system's: the sound server's library connects by itself. PipeWire's own protocol passes open handles, which no
// gate can judge. So it goes around only on machines where nobody speaks the other one.
extern "C" int connect(int socket, const sockaddr *address, socklen_t size)
{
    static bool s_speaksOther = false;
    const char *const place = address->sa_family == AF_UNIX ? reinterpret_cast<const sockaddr_un *>(address)->sun_path : "";
    const bool goesAround = s_gate < 0 || (std::strstr(place, "pipewire") && !s_speaksOther);
    const int result = int(syscall(SYS_connect, socket, address, size));
    if (goesAround || (result < 0 && errno != EINPROGRESS))
        return result;
    if (result == 0 || isConnected(socket)) {       // else it might be later, and go around
        s_speaksOther = s_speaksOther || std::strstr(place, "pulse");
        if (passThroughGate(socket))
            return 0;
    }
    errno = ECONNREFUSED;
    return -1;
}
