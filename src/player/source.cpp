#include "source.h"

#include "apart/film_messages.h"

#include <algorithm>
#include <cerrno>

#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr int s_patience = 200;                     // ms: what comes later was waited for
constexpr std::uint32_t s_mostAtOnce = 64 << 10;

bool isFile(int handle)
{
    struct stat facts;
    return fstat(handle, &facts) == 0 && S_ISREG(facts.st_mode);
}

} // namespace

Source::Source(int handle, std::function<void()> changed) : m_handle(handle), m_isFile(::isFile(handle)), m_changed(std::move(changed)) {}

void Source::set(std::atomic<bool> &fact, bool is)
{
    if (fact.exchange(is) != is)
        m_changed();
}

void Source::begin()
{
    struct stat facts;
    if (m_isFile) {
        m_size = fstat(m_handle, &facts) == 0 ? std::int64_t(facts.st_size) : -1;
        return;
    }
    std::int64_t size = 0, length = ask(-1, &size, sizeof size);
    if (length > 0 && length != sizeof size)        // what another process had asked for, before it ended
        length = hear(&size, sizeof size);
    m_size = length == sizeof size && size > 0 ? size : -1;
}

std::int64_t Source::ask(std::int64_t position, void *answer, std::uint32_t most)
{
    const film::Piece piece{position, most};
    if (TEMP_FAILURE_RETRY(send(m_handle, &piece, sizeof piece, MSG_NOSIGNAL)) >= 0)
        return hear(answer, most);
    set(m_isBroken, true);
    return -1;
}

std::int64_t Source::hear(void *answer, std::uint32_t most)
{
    pollfd line{m_handle, POLLIN, 0};
    if (poll(&line, 1, s_patience) == 0)
        set(m_isWaiting, true);
    const std::int64_t size = TEMP_FAILURE_RETRY(recv(m_handle, answer, most, MSG_TRUNC));
    set(m_isWaiting, false);
    if (size > 0 || (size == 0 && poll(&line, 1, 0) >= 0 && !(line.revents & POLLHUP)))
        return size;
    set(m_isBroken, true);                          // the program has closed its end
    return -1;
}

std::int64_t Source::read(char *buffer, std::uint64_t most)
{
    const std::int64_t size = m_isFile ? TEMP_FAILURE_RETRY(pread(m_handle, buffer, most, m_position))
                                       : ask(m_position, buffer, std::uint32_t(std::min<std::uint64_t>(most, s_mostAtOnce)));
    m_position += std::max<std::int64_t>(0, size);
    return size;
}
