#include "player_program.h"

#include "apart/message_socket.h"

#include <csignal>

#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

using film::Birth;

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

quint32 PlayerProgram::newNumber()
{
    static quint32 s_players = 0;
    return ++s_players;
}
