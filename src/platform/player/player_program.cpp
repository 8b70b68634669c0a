#include "player_program.h"

#include "apart/message_socket.h"

#include <csignal>

#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

using film::Birth;

static constexpr timeval longestSilence{0, 500'000};       // it does nothing that takes long

PlayerProgram::~PlayerProgram()
{
    leave();
}

void PlayerProgram::leave()
{
    if (!m_first.isRunning())
        return;
    close(m_first.socket);
    kill(m_first.process, SIGKILL);         // all players end with it
    waitpid(m_first.process, nullptr, 0);
    m_first = {};
}

bool PlayerProgram::isRunning() const
{
    pollfd state{m_first.socket, 0, 0};
    return m_first.isRunning() && poll(&state, 1, 0) == 0;
}

int PlayerProgram::start(const Birth &player)
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) < 0)
        return -1;
    if (!isRunning()) {
        leave();
        m_first = SmallProgram::start(SmallProgram::Player);
        setsockopt(m_first.socket, SOL_SOCKET, SO_RCVTIMEO, &longestSilence, sizeof longestSilence);
    }
    if (!sendMessage(m_first.socket, player, sockets[1], MSG_DONTWAIT))
        qWarning("films and sounds can't be played");
    close(sockets[1]);
    return sockets[0];
}

void PlayerProgram::end(quint32 player)
{
    if (!sendMessage(m_first.socket, Birth{player}, -1, MSG_DONTWAIT))
        leave();
}

// Nobody has seen it when the first process has gone, too: all players end with that.
Trial::Blame PlayerProgram::blameFor(quint32 player)
{
    film::Death death{};
    if (!sendMessage(m_first.socket, Birth{.player = player, .isMissed = 1}, -1, MSG_DONTWAIT))
        return Trial::None;
    do {                                            // an answer may have come too late for the one before
        if (TEMP_FAILURE_RETRY(recv(m_first.socket, &death, sizeof death, 0)) != sizeof death)
            return Trial::None;
    } while (death.player != player);
    return Trial::blameFor(death.code, death.status);
}

quint32 PlayerProgram::newNumber()
{
    static quint32 s_players = 0;
    return ++s_players;
}
