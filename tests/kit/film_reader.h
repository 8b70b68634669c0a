#pragma once

#include "apart/film_messages.h"
#include "kit/waiting.h"
#include "platform/player/scripted_player.h"

#include <sys/socket.h>

// What a player's process does with a film that is still being fetched.
class FilmReader
{
public:
    explicit FilmReader(const ScriptedPlayer &player) : m_socket(fcntl(player.stream, F_DUPFD_CLOEXEC, 0)) {}
    ~FilmReader() { close(m_socket); }

    bool ask(qint64 position, quint32 most = 65536) const
    {
        const film::Piece piece{position, most};
        return send(m_socket, &piece, sizeof piece, MSG_DONTWAIT | MSG_NOSIGNAL) == sizeof piece;
    }
    std::optional<QByteArray> answer() const                // none yet
    {
        QByteArray bytes(1 << 20, 0);
        const ssize_t size = recv(m_socket, bytes.data(), size_t(bytes.size()), MSG_DONTWAIT);
        return size < 0 ? std::nullopt : std::optional(bytes.first(size));
    }
    QByteArray next() const
    {
        std::optional<QByteArray> bytes;
        return waitUntil([&] { return (bytes = answer()).has_value(); }) ? *bytes : QByteArray("nothing came");
    }
    QByteArray read(qint64 position, quint32 most = 65536) const
    {
        ask(position, most);
        return next();
    }

private:
    const int m_socket;
};
