#include "room_process.h"

#include "apart/message_socket.h"

#include <QCoreApplication>

#include <cerrno>

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr milliseconds s_longestSilence = 5s, s_longestDeparture = 2s;
constexpr int s_longestEnd = 1000;                          // ms

bool happens(int socket, short what, int patience)
{
    pollfd state{socket, what, 0};
    return poll(&state, 1, patience) > 0;
}

} // namespace

RoomProcess::RoomProcess() : QObject(qApp), m_ear(*m_socket, QSocketNotifier::Read)
{
    connect(&m_ear, &QSocketNotifier::activated, this, &RoomProcess::hear);
    if (hand(SmallProgram::handleOf(SmallProgram::MediaCore)) && othersPictures->isValid() && hand(othersPictures->handle())
        && ownPictures->isValid() && hand(ownPictures->handle()))
        m_patience.startRepeating(s_longestSilence, [this] { watch(); });
    else
        QMetaObject::invokeMethod(this, &RoomProcess::end, Qt::QueuedConnection);       // nobody listens yet
}

RoomProcess::~RoomProcess()
{
    if (m_program)
        happens(*m_socket, 0, s_longestEnd);
    kill();
}

void RoomProcess::tell(const room::Wish &wish)
{
    sendMessage(*m_socket, wish, -1, MSG_DONTWAIT);         // one that takes no more is soon found to be silent
}

void RoomProcess::join(const room::Place &place)
{
    tell({room::Wish::Join});
    sendMessage(*m_socket, place, -1, MSG_DONTWAIT);
}

void RoomProcess::leave()
{
    onNews = nullptr;
    onEnd = nullptr;
    tell({room::Wish::Leave});
    m_patience.start(s_longestDeparture, [this] { end(); });
}

void RoomProcess::closeSocket(const int *socket)
{
    close(*socket);
    delete socket;
}

bool RoomProcess::hand(int handle)
{
    return handle >= 0 && sendMessage(*m_socket, room::Wish{room::Wish::Start}, handle, MSG_DONTWAIT);
}

// One message a turn of the event loop, however many come: the room may have been taken over.
void RoomProcess::hear()
{
    room::News news;
    const ssize_t received = recv(*m_socket, &news, sizeof news, MSG_DONTWAIT);
    if (received < 0 && (errno == EAGAIN || errno == EINTR))
        return;
    if (received != ssize_t(sizeof news))
        return end();
    m_isAlive = true;
    if (const auto listener = onNews)                       // it may leave
        listener(news);
    if (news.kind == room::News::Trouble)
        end();                                              // it says so once
}

void RoomProcess::watch()
{
    if (!std::exchange(m_isAlive, false) && !happens(*m_socket, POLLIN, 0)) {               // else it is this side that is late
        qWarning("📞 kolta-room hangs");
        return end();
    }
    tell({room::Wish::Answer});
}

void RoomProcess::end()
{
    kill();
    deleteLater();
    if (const auto listener = std::exchange(onEnd, nullptr))
        listener();
}

void RoomProcess::kill()
{
    m_patience.stop();
    m_ear.setEnabled(false);
    m_program.reset();
}
