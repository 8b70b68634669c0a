#include "film_process.h"

#include "apart/message_socket.h"
#include "utils/background.h"

#include <sys/socket.h>
#include <unistd.h>

using namespace film;
using namespace std::chrono;

namespace {

// Which may be no number at all, or more than others can count.
milliseconds timeOf(double seconds)
{
    constexpr double longest = std::numeric_limits<int>::max() / 1000;
    return seconds > 0 ? milliseconds(qint64(1000 * std::min(seconds, longest))) : 0ms;
}

} // namespace

FilmProcess::FilmProcess(std::shared_ptr<PlayerProgram> program, Start::Kind kind, bool hasSound)
    : m_program(std::move(program)), m_number(SmallProgram::newNumber()), m_start{kind, hasSound}, m_socket(m_program->start(m_number))
{
    if (m_socket < 0) {
        QMetaObject::invokeMethod(this, &FilmProcess::receive, Qt::QueuedConnection);
        return;
    }
    m_notifier.emplace(m_socket, QSocketNotifier::Read);
    connect(&*m_notifier, &QSocketNotifier::activated, this, &FilmProcess::receive);
    sendMessage(m_socket, m_start, -1, MSG_DONTWAIT);
}

FilmProcess::~FilmProcess()
{
    m_notifier.reset();
    close(m_socket);
    m_program->end(m_number);
}

void FilmProcess::open(int source, bool isArriving)
{
    if (source < 0) {
        end(QStringLiteral("it can't be opened"), Trial::None);
        QMetaObject::invokeMethod(this, &FilmProcess::changed, Qt::QueuedConnection);
        return;
    }
    m_isArriving = isArriving;
    inBackground(openInTurn(source));
}

QCoro::Task<> FilmProcess::openInTurn(int source)
{
    const Turn life = m_life.current();
    Turnstile::Pass pass;
    if (m_start.kind == Start::SmallFilm)
        pass = co_await m_program->beginnings.enter();
    if (!life.isCurrent())
        co_return;
    m_beginning = pass;
    tell({Command::Open}, source);
    limitSilence();
}

void FilmProcess::tell(const Command &command, int handle)
{
    if (!sendMessage(m_socket, command, handle, MSG_DONTWAIT))
        shutdown(m_socket, SHUT_RDWR);      // it listens no more; the notifier hears of it
}

// The last picture stays until there is one in the new size, and only then comes the next size.
void FilmProcess::draw(const QSize &size)
{
    m_wanted = size;
    if (size.isEmpty()) {
        m_coming.reset();
        if (std::exchange(m_isDrawn, false))
            tell({Command::Draw});
    } else if (!m_coming && (!m_isDrawn || m_pictures->size() != size)) {
        auto pictures = std::make_shared<FilmPictures>(size);
        if (!pictures->isValid())
            return;                         // there may be memory for them the next time
        tell({.kind = Command::Draw, .width = quint32(size.width()), .height = quint32(size.height())}, pictures->handle());
        pictures->closeHandle();
        m_coming = std::move(pictures);
        m_isDrawn = true;
    }
}

void FilmProcess::receive()
{
    for (;;) {
        News news;
        const ssize_t size = TEMP_FAILURE_RETRY(recv(m_socket, &news, sizeof news, MSG_DONTWAIT | MSG_TRUNC));
        if (size < 0 && errno == EAGAIN)
            break;                          // that was all for now
        if (size != sizeof news || !take(news)) {
            end(QStringLiteral("its player has ended"), size > 0 ? Trial::Surely : blame());
            break;
        }
    }
    if (m_coming && m_coming->hasNew()) {
        m_pictures = std::exchange(m_coming, {});
        draw(m_wanted);
    }
    emit changed();
}

Trial::Blame FilmProcess::blame() const
{
    const SmallProgram::Death death = m_program->deathOf(m_number);
    return Trial::blameFor(death.code, death.status);
}

bool FilmProcess::take(const News &news)
{
    const auto now = steady_clock::now();      // the player's own, whatever the program's clock says
    if (now - m_second >= 1s) {
        m_second = now;
        m_newsOfSecond = 0;
    }
    if (news.kind == News::State) {
        const bool wasBuffering = m_state.isBuffering;
        const bool isPicture = news.width - 1 < longestSide && news.height - 1 < longestSide;
        QSize size = isPicture ? QSize(int(news.width), int(news.height)) : QSize();
        if (size != m_state.size && ++m_sizes > mostSizes)
            size = m_state.size;
        m_state = {.isReady = news.isReady != 0, .isPlaying = news.isPlaying != 0, .isBuffering = news.isBuffering != 0,
                   .hasEnded = news.hasEnded != 0, .position = timeOf(news.position), .duration = timeOf(news.duration),
                   .size = size,
                   .error = news.error != 0 ? QStringLiteral("it can't be played (%1)").arg(news.error) : QString()};
        if (news.hasLostSound && !std::exchange(m_hasLostSound, true))
            emit soundLost();
        if ((m_isArriving && m_state.isBuffering != wasBuffering) || m_state.isReady || news.error != 0)
            limitSilence();
    }
    return ++m_newsOfSecond <= mostNewsASecond;
}

// Waiting for the line doesn't count.
void FilmProcess::limitSilence()
{
    m_patience.stop();
    if (m_state.isReady || (m_state.isBuffering && m_isArriving) || !m_state.error.isEmpty()) {
        m_beginning.reset();
        return;
    }
    m_patience.start(seconds(mostSecondsOfAll), [this] {
        end(QStringLiteral("it shows nothing for %1 s").arg(mostSecondsOfAll), Trial::Surely);
        emit changed();
    });
}

void FilmProcess::end(const QString &error, Trial::Blame blame)
{
    m_patience.stop();
    m_beginning.reset();
    m_life.next();
    if (m_notifier)
        m_notifier->setEnabled(false);
    m_program->end(m_number);
    m_state.isPlaying = false;
    if (!m_state.error.isEmpty())
        return;
    m_state.error = error;
    m_state.blame = blame;
}
