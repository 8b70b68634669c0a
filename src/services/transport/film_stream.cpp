#include "film_stream.h"

#include "apart/film_messages.h"
#include "platform/disk_error.h"
#include "platform/player/media_player.h"

#include <condition_variable>
#include <system_error>
#include <thread>

#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr qint64 farAhead = 2 * 1024 * 1024;
constexpr size_t largestPiece = 64 * 1024;

struct Part
{
    std::shared_ptr<QFile> file;            // open for as long as anybody reads it
    qint64 begin = 0;                       // in the whole film
    qint64 end = 0;

    bool has(qint64 position) const { return position >= begin && position < end; }
};

} // namespace

// What is there of the film, for the thread that answers the player.
struct FilmStream::Supply
{
    enum { FromTheStart, Ahead };

    ~Supply()
    {
        close(bell);
        close(player);
    }

    static void answer(std::shared_ptr<Supply> supply);
    size_t read(const film::Piece &wish, char *bytes);
    void take(int place, const Part &part, std::optional<qint64> wholeSize);
    std::optional<qint64> missing();        // where the player waits
    void end();

private:
    const Part *partWith(qint64 position) const
    {
        const auto part = std::ranges::find_if(parts, [=](const Part &part) { return part.has(position); });
        return part == parts.end() ? nullptr : &*part;
    }
    bool canAnswer(qint64 position) const
    {
        return isOver || (position < 0 ? parts[FromTheStart].file != nullptr : partWith(position) || (size && position >= *size));
    }

    std::mutex lock;
    std::condition_variable news;
    std::array<Part, 2> parts;
    std::optional<qint64> size;             // of the whole film, once it is known
    std::optional<qint64> wanted;
    bool isOver = false;

public:
    int player = -1;
    const int bell = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);                // rings when the player has to wait
};

void FilmStream::Supply::answer(std::shared_ptr<Supply> supply)
{
    std::vector<char> bytes(largestPiece);
    film::Piece wish;
    while (TEMP_FAILURE_RETRY(recv(supply->player, &wish, sizeof wish, 0)) == sizeof wish) {
        const size_t count = supply->read(wish, bytes.data());
        if (TEMP_FAILURE_RETRY(send(supply->player, bytes.data(), count, MSG_NOSIGNAL)) < 0)
            return;
    }
}

// Waits until it is there. Nothing comes after the end.
size_t FilmStream::Supply::read(const film::Piece &wish, char *bytes)
{
    std::unique_lock guard(lock);
    if (!canAnswer(wish.position)) {
        wanted = std::max<qint64>(0, wish.position);
        eventfd_write(bell, 1);
        news.wait(guard, [&] { return canAnswer(wish.position); });
        wanted.reset();
    }
    const size_t most = std::min<size_t>(wish.most, largestPiece);
    if (wish.position < 0) {
        const qint64 length = size.value_or(0);
        std::memcpy(bytes, &length, sizeof length);
        return size ? std::min(most, sizeof length) : 0;
    }
    const Part *found = partWith(wish.position);
    if (!found)
        return 0;
    const Part part = *found;
    guard.unlock();
    const size_t count = std::min<qint64>(qint64(most), part.end - wish.position);
    return size_t(std::max<ssize_t>(0, pread(part.file->handle(), bytes, count, wish.position - part.begin)));
}

void FilmStream::Supply::take(int place, const Part &part, std::optional<qint64> wholeSize)
{
    const std::lock_guard guard(lock);
    parts[place] = part;
    if (wholeSize)
        size = wholeSize;
    news.notify_all();
}

std::optional<qint64> FilmStream::Supply::missing()
{
    eventfd_t rings;
    eventfd_read(bell, &rings);
    const std::lock_guard guard(lock);
    return wanted && !canAnswer(*wanted) ? wanted : std::nullopt;
}

void FilmStream::Supply::end()
{
    const std::lock_guard guard(lock);
    isOver = true;
    news.notify_all();
    shutdown(player, SHUT_RDWR);
}

FilmStream::FilmStream(MediaDownload &film, MediaPlayer &player)
    : m_film(&film), m_supply(std::make_shared<Supply>()), m_wishes(m_supply->bell, QSocketNotifier::Read)
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) < 0)
        throw std::system_error(errno, std::generic_category());
    m_supply->player = sockets[0];
    player.open(sockets[1]);
    close(sockets[1]);
    connect(&film, &MediaDownload::advanced, this, &FilmStream::follow);
    connect(&m_wishes, &QSocketNotifier::activated, this, &FilmStream::look);
    follow();
    std::thread(Supply::answer, m_supply).detach();         // it may have to wait until the player's process is gone
}

FilmStream::~FilmStream()
{
    m_supply->end();
}

void FilmStream::follow()
{
    if (!m_failure)                         // else it could not be read here: it never will
        m_failure = m_film->failure();
    offer(Supply::FromTheStart, *m_film);
    if (m_failure)
        look();
}

void FilmStream::offer(int place, const MediaDownload &download)
{
    std::shared_ptr<QFile> &file = m_files[place];
    if (!file && !download.path().isNull()) {
        file = std::make_shared<QFile>(download.path());
        if (!file->open(QIODevice::ReadOnly | QIODevice::Unbuffered))
            m_failure = std::make_exception_ptr(DiskError(*file));
    }
    if (file && file->isOpen())
        m_supply->take(place, {file, download.begin(), download.end()}, download.size());
}

// The player waits for something.
void FilmStream::look()
{
    const std::optional<qint64> position = m_supply->missing();
    if (!position)
        return;
    if (m_failure) {
        if (!std::exchange(m_isBroken, true))               // the player may have rung while it was told
            emit broken();
        return;
    }
    const auto comesSoon = [&](const MediaDownload *download) {
        return download && download->state() != MediaDownload::Broken && *position >= download->begin()
            && *position <= download->end() + farAhead;
    };
    if (!m_film || comesSoon(m_film) || comesSoon(m_ahead.get()) || m_pause.isActive())
        return;
    m_pause.start(shortestPause, [this] { look(); });
    m_files[Supply::Ahead].reset();
    m_ahead = m_film->ahead(*position);
    connect(m_ahead.get(), &MediaDownload::advanced, this, &FilmStream::followAhead);
}

// Where it breaks it is asked for again, ever more patiently: the film itself may be there before.
void FilmStream::followAhead()
{
    offer(Supply::Ahead, *m_ahead);
    m_patience = m_ahead->state() == MediaDownload::Broken ? 2 * m_patience : shortestPause;
    if (m_patience > shortestPause)
        m_pause.start(m_patience, [this] { look(); });
}
