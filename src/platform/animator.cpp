/*
 * Asks a separate process to open animations and draw their frames into shared memory, and copies
 * the frames out as images. draw() starts the process if there is none, and after a failed attempt
 * ends it and tries again as long as the trial allows. The mutex guards the process pointer and
 * the table of open files, which forget() uses from other threads.
 */
#include "animator.h"

#include "trial.h"

#include <QFile>
#include <QFileInfo>

#include <cstring>

using namespace decoder;

namespace {

constexpr qint64 s_largestFile = 8 << 20;

// Another file may come to lie there.
QString nameOf(const QString &path)
{
    return path + QString::number(QFileInfo(path).lastModified().toMSecsSinceEpoch());
}

} // namespace

void Animator::begin()
{
    // Made before the lock is taken, so that forget() needn't wait for it.
    auto process = std::make_unique<DecoderProcess>();
    const QMutexLocker lock(&m_mutex);
    m_process = std::move(process);
}

void Animator::end()
{
    // Declared before the lock and so destroyed after it, once the mutex is free again. The table
    // is emptied in the same locked step, so an entry in it means that there is a process.
    std::unique_ptr<DecoderProcess> ended;          // without the lock, as it takes its time
    const QMutexLocker lock(&m_mutex);
    m_open.clear();
    ended = std::move(m_process);
}

// None when it has died over it, or nobody waits any more.
template<typename Answer>
std::optional<Answer> Animator::ask(const Request &request, int handle)
{
    // Runs at once if the stop was already requested. Its destructor waits for a callback that is
    // running elsewhere, so none uses the process after this returns.
    const std::stop_callback giveUp(m_stop, [this] { m_process->giveUp(); });
    return m_process->ask<Answer>(request, handle);
}

Animator::Film Animator::draw(quint32 file, const QString &path, const QList<int> &frames, QSize pixels)
{
    for (Trial trial(nameOf(path)); trial.isWorthOne();) {
        if (!m_process)
            begin();
        // An empty film is an answer too and ends the loop; only nullopt counts as a failed
        // attempt.
        if (const auto film = tryToDraw(file, path, frames, pixels))
            return *film;
        // Must come before end(), which destroys the process that is asked here.
        trial.fail(m_process->blameOf(file), m_process->hadOthers());
        end();                                      // the next one holds this file alone
        if (m_stop.stop_requested())
            return {};
    }
    qInfo("an animation can't be drawn");
    return {};
}

std::optional<Animator::Film> Animator::tryToDraw(quint32 file, const QString &path, const QList<int> &frames, QSize pixels)
{
    // A frame count of 0 means that the process doesn't hold the file yet.
    Film film = known(file);
    if (film.frameCount == 0) {
        QFile content(path);
        if (!content.open(QIODevice::ReadOnly) || content.size() > s_largestFile)
            return Film();
        const auto opened = ask<AnimationFacts>({.kind = Request::OpenAnimation, .file = file}, content.handle());
        if (!opened)
            return std::nullopt;
        film = {int(std::min<std::uint32_t>(opened->frameCount, INT_MAX)), opened->rate, {}};
        if (film.frameCount == 0) {
            // A file without frames is not entered in m_open, so forget() would later pass it
            // over; it is released here.
            m_process->forget(file);
            return film;
        }
        const QMutexLocker lock(&m_mutex);
        m_open.insert(file, film);
    }
    if (frames.isEmpty())
        return film;

    const qsizetype size = 4 * qsizetype(pixels.width()) * pixels.height();
    Request request{.kind = Request::DrawAnimation, .file = file, .width = std::uint32_t(pixels.width()), .height = std::uint32_t(pixels.height())};
    // The wish, the room in the request and the memory each set a limit: at 512 by 512 a frame
    // takes 1 MiB, so 8 MiB hold 8.
    request.count = std::uint32_t(std::min({frames.size(), qsizetype(request.frames.size()), qsizetype(m_memory.size()) / size}));
    std::copy_n(frames.begin(), request.count, request.frames.begin());
    const auto drawn = ask<Drawn>(request, m_memory.handle());
    if (!drawn)
        return std::nullopt;
    // The count comes from the other process; the bound keeps the copy within the frames that were
    // asked for.
    for (std::uint32_t i = 0; i < std::min(drawn->count, request.count); ++i) {
        film.frames.append(QImage(pixels, QImage::Format_ARGB32_Premultiplied));
        // The next request writes over this memory, so each frame is copied. Rows of 4 byte pixels
        // have no padding in a QImage, so one copy does.
        std::memcpy(film.frames.last().bits(), m_memory.data() + i * size, size_t(size));
    }
    return film;
}

Animator::Film Animator::known(quint32 file)
{
    const QMutexLocker lock(&m_mutex);
    return m_open.value(file);
}

void Animator::forget(quint32 file)
{
    const QMutexLocker lock(&m_mutex);
    if (m_open.remove(file))
        m_process->forget(file);
}
