#include "film_player.h"

#include <QFile>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace film;
using namespace std::chrono;

namespace {

Start::Kind kindOf(MediaPlayers::Kind kind)
{
    return kind == MediaPlayers::Film ? Start::Film : kind == MediaPlayers::SmallFilm ? Start::SmallFilm : Start::Sound;
}

bool isFile(int handle)
{
    struct stat facts;
    return fstat(handle, &facts) == 0 && S_ISREG(facts.st_mode);
}

// A file can only be read there, however it was opened here.
int copyOf(int handle)
{
    return isFile(handle) ? ::open(("/proc/self/fd/" + std::to_string(handle)).c_str(), O_RDONLY | O_CLOEXEC) : fcntl(handle, F_DUPFD_CLOEXEC, 0);
}

} // namespace

FilmPlayer::FilmPlayer(MediaPlayers::Kind kind, std::shared_ptr<PlayerProgram> program) : m_kind(kind), m_program(std::move(program)) {}

FilmPlayer::~FilmPlayer()
{
    close(m_source);
}

void FilmPlayer::open(const QString &path)
{
    read(::open(QFile::encodeName(path).constData(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
}

void FilmPlayer::open(int handle)
{
    read(copyOf(handle));
}

void FilmPlayer::read(int handle)
{
    close(std::exchange(m_source, handle));
    m_successor.reset();
    m_soundWatch.reset();
    const State begun{.position = std::exchange(m_start, 0ms)};
    m_process = start(begun.position);
    connect(m_process.get(), &FilmProcess::changed, this, &FilmPlayer::follow);
    set(begun);                             // this may be gone after it
}

std::unique_ptr<FilmProcess> FilmPlayer::start(milliseconds position)
{
    auto process = std::make_unique<FilmProcess>(m_program, kindOf(m_kind), m_kind == MediaPlayers::Sound || m_volume > 0);
    m_hasLostSound = false;
    connect(process.get(), &FilmProcess::soundLost, this, [this] {
        m_hasLostSound = true;
        waitForSound();
    });
    process->tell({Command::Loop, double(m_isLooping)});
    process->tell({Command::Volume, m_volume});
    process->tell({Command::Cover, double(m_isCovering)});
    process->tell({Command::Pause, double(!m_isWanted)});
    if (position > 0ms)
        process->tell({Command::Seek, duration<double>(position).count()});
    process->open(m_source, !isFile(m_source));
    return process;
}

void FilmPlayer::tell(const Command &command)
{
    for (FilmProcess *process : {m_process.get(), m_successor.get()}) {
        if (process)
            process->tell(command);
    }
}

void FilmPlayer::setPaused(bool isPaused)
{
    m_isWanted = !isPaused;
    tell({Command::Pause, double(isPaused)});
    waitForSound();
}

void FilmPlayer::seek(milliseconds position)
{
    if (m_process)
        tell({Command::Seek, duration<double>(position).count()});
    else
        m_start = position;
}

void FilmPlayer::setLooping(bool isLooping)
{
    m_isLooping = isLooping;
    tell({Command::Loop, double(isLooping)});
}

void FilmPlayer::setCovering(bool isCovering)
{
    m_isCovering = isCovering;
    tell({Command::Cover, double(isCovering)});
    draw();
}

void FilmPlayer::setVolume(double volume)
{
    m_volume = volume;
    tell({Command::Volume, volume});
    if (volume > 0 && m_process && !m_process->hasSound() && !m_successor)
        becomeLoud();
}

// A process has its sound from the start, or never. What still arrives can only be asked for by one.
void FilmPlayer::becomeLoud()
{
    if (!isFile(m_source))
        m_process->end(QStringLiteral("another one goes on"), Trial::None);
    m_successor = start(state().position);
    connect(m_successor.get(), &FilmProcess::changed, this, &FilmPlayer::followSuccessor);
    draw();
}

// Its server has ended, and it can't reach another one. While it pauses nobody looks for one: there may never be any.
void FilmPlayer::waitForSound()
{
    if (!m_hasLostSound || !m_isWanted)
        return m_soundWatch.reset();
    const auto hear = [this](const DesktopSound &sound) {
        if (sound.server.empty())
            return;
        m_soundWatch.reset();
        if (!state().hasEnded)
            becomeLoud();
    };
    if (!m_soundWatch)
        m_soundWatch.emplace(hear, SoundWatch::Listening);
}

void FilmPlayer::followSuccessor()
{
    const State &state = m_successor->state();
    if (!state.error.isEmpty() && m_process->state().error.isEmpty()) {
        m_successor.reset();                // then it goes on in silence
        return;
    }
    if (!m_successor->pictures() && !(state.isReady && (state.size.isEmpty() || !m_place)) && state.error.isEmpty())
        return draw();
    disconnect(m_successor.get(), &FilmProcess::changed, this, nullptr);
    m_process = std::move(m_successor);
    connect(m_process.get(), &FilmProcess::changed, this, &FilmPlayer::follow);
    follow();
}

void FilmPlayer::follow()
{
    draw();
    if (m_process->pictures() && m_process->pictures()->hasNew())
        emit pictured();
    set(m_process->state());
}

// Showing

void FilmPlayer::showIn(const QObject *place, const QSize &size)
{
    if (size.isEmpty() && place != m_place)
        return;                             // it is seen elsewhere
    m_place = size.isEmpty() ? nullptr : place;
    m_placeSize = size;
    draw();
}

// Never more pixels than the film has: the graphics card makes them larger.
void FilmPlayer::draw()
{
    for (FilmProcess *process : {m_process.get(), m_successor.get()}) {
        const QSize film = process ? process->state().size : QSize();
        if (film.isEmpty())
            continue;
        const QSize shown = film.scaled(m_placeSize, m_isCovering ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio);
        const double part = std::min(1.0, double(film.width()) / std::max(1, shown.width()));
        process->draw(m_placeSize.isEmpty() ? QSize() : (QSizeF(m_placeSize) * part).toSize().expandedTo({1, 1}));
    }
}
