/*
 * Takes one voice message from the microphone to a file that is sent, listened to first or thrown
 * away. begin() starts record(), which waits for the microphone and runs the timers for levels and
 * seconds; finish() stops it and leads to handOver() or to a player. Both coroutines take a turn
 * from m_turns before they wait, and give up if it has passed when they resume. close() is the one
 * way back to Closed, and has discard() delete the file that m_path still names.
 */
#include "voice_recorder.h"

#include "utils/background.h"
#include "utils/new_file.h"
#include "utils/waiting.h"

#include <QFileInfo>
#include <QMetaMethod>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

VoiceRecorder::~VoiceRecorder()
{
    // A record() or finish() that still waits sees its turn over and leaves the members alone.
    m_turns.next();
}

// Recording

void VoiceRecorder::begin()
{
    if (isOpen())
        return;
    m_phase = Recording;
    m_isRunning = false;
    m_isLocked = false;
    m_place = Here;
    m_seconds = 0;
    m_levels.clear();
    m_ports.focus.take(*this, [this] { rest(); });
    emit heard();
    emit changed();
    inBackground(record());
}

QCoro::Task<> VoiceRecorder::record()
{
    const Turn turn = m_turns.next();
    std::optional<QString> error;
    try {
        m_path = newFile(m_ports.folder, u"voice_"_s, u".wav"_s);
        m_recording = m_ports.microphone.record(m_path);
        m_sampling.startRepeating(100ms, [this] { takeLevel(); });
        const auto starting = withLimit(m_recording->start(), 10s);
        co_await starting;
    } catch (const std::exception &failure) {
        error = QString::fromUtf8(failure.what());
    }
    // close() has already handed the recording and its file to discard(), so nothing is left to
    // clean up.
    if (!turn.isCurrent())
        co_return;
    if (error) {
        qInfo("[VoiceRecorder] Start error: %s", qUtf8Printable(*error));
        // Without a path newFile() threw, which counts as a fault of the disk; with one, the
        // microphone failed. Asked before close(), which empties m_path.
        const bool hasFile = !m_path.isEmpty();
        close();
        if (hasFile)
            emit failed();
        else
            emit cutOff();
        co_return;
    }
    m_isRunning = true;
    m_counting.startRepeating(1s, [this] {
        ++m_seconds;
        emit changed();
    });
    emit changed();
}

void VoiceRecorder::takeLevel()
{
    if (!m_isRunning)
        return;
    if (m_recording->isLost()) {
        preview();
        return;
    }
    // -50 and below gives 0, 0 and above gives 1; -20 gives 0.6.
    m_levels.append(std::clamp((m_recording->level() + 50) / 50, 0.0, 1.0));
    emit heard();
}

// The pointer that holds the button

VoiceRecorder::Place VoiceRecorder::placeOf(QPointF offset)
{
    // Up is negative, and lock is asked before cancel: (-100, -80) locks, (-100, -20) cancels,
    // (-40, -40) is near both.
    if (offset.y() < -70)
        return Lock;
    if (offset.x() < -90)
        return Cancel;
    if (offset.y() < -30)
        return offset.x() < -30 ? NearBoth : NearLock;
    return offset.x() < -30 ? NearCancel : Here;
}

void VoiceRecorder::follow(QPointF offset)
{
    if (m_phase != Recording || m_isLocked)
        return;
    const Place place = placeOf(offset);
    if (place == Lock)
        lock();
    else if (place == Cancel)
        cancel();
    else if (std::exchange(m_place, place) != place)
        emit changed();
}

void VoiceRecorder::lock()
{
    if (m_phase != Recording || m_isLocked)
        return;
    m_isLocked = true;
    m_place = Here;
    emit changed();
}

void VoiceRecorder::release()
{
    if (m_phase != Recording || m_isLocked)
        return;
    if (isNearLock())                       // the bar says that it goes on
        lock();
    else
        inBackground(finish(true));
}

// The end

void VoiceRecorder::preview()
{
    if (m_phase == Recording)
        inBackground(finish(false));
}

void VoiceRecorder::rest()
{
    preview();
    if (m_player)
        m_player->pause();
}

QCoro::Task<> VoiceRecorder::finish(bool isSent)
{
    // m_seconds counts full seconds, so letting go after 0.8 s throws the recording away. A lost
    // one goes on even then, since a stop() that throws has to reach cutOff().
    if (!m_isRunning || (m_seconds < 1 && !m_recording->isLost())) {
        close();
        co_return;
    }
    const Turn turn = m_turns.next();
    // From here begin(), lock(), release() and preview() do nothing; cancel() still works, and
    // ends the turn.
    m_phase = Ending;
    stopTimers();
    bool isWhole = true;
    try {
        const auto stopping = m_recording->stop();
        co_await stopping;
    } catch (const std::exception &failure) {
        qInfo("[VoiceRecorder] Stop error: %s", failure.what());
        isWhole = false;
    }
    if (!turn.isCurrent())
        co_return;
    m_recording.reset();
    if (!isWhole)
        emit cutOff();
    if (m_seconds < 1 || QFileInfo(m_path).size() == 0) {
        close();
    } else if (isWhole && isSent && isSignalConnected(QMetaMethod::fromSignal(&VoiceRecorder::recorded))) {       // the chat may have been left
        handOver();
    } else {
        // Also reached when sending was asked for, but stop() threw or nobody is connected to
        // recorded().
        m_phase = Previewing;
        openPlayer();
        emit changed();
    }
}

void VoiceRecorder::send()
{
    if (m_phase == Previewing)
        handOver();
}

void VoiceRecorder::handOver()
{
    const bool hasSound = QFileInfo(m_path).size() > 0;
    // Taken out of m_path before close(), which would have it deleted. recorded() comes last, so a
    // slot finds the recorder closed and may begin() again.
    const QString path = hasSound ? std::exchange(m_path, {}) : QString();
    close();
    if (hasSound)
        emit recorded(path);
}

void VoiceRecorder::cancel()
{
    if (!isOpen())
        return;
    const auto word = [](bool is) { return is ? "true" : "false"; };
    qInfo("[VoiceRecorder] _cancel: start, isPreviewing=%s, isRecording=%s", word(isPreviewing()), word(!isPreviewing()));
    qInfo("[VoiceRecorder] _cancel: calling onCancel");
    close();
}

void VoiceRecorder::close()
{
    m_turns.next();
    m_phase = Closed;
    m_isRunning = false;
    stopTimers();
    closePlayer();
    // discard() is static and owns both, so begin() can fill the members again while the old
    // recording still stops.
    inBackground(discard(std::move(m_recording), std::exchange(m_path, {})));
    emit changed();
}

void VoiceRecorder::stopTimers()
{
    m_sampling.stop();
    m_counting.stop();
}

QCoro::Task<> VoiceRecorder::discard(std::unique_ptr<AudioRecording> recording, QString path)
{
    try {
        if (recording) {
            const auto stopping = withLimit(recording->stop(), 2s);
            co_await stopping;
        }
    } catch (const std::exception &failure) {
        qInfo("[VoiceRecorder] recorder.stop error: %s", failure.what());
    }
    if (!path.isEmpty())
        QFile::remove(path);
}

// Listening to it

void VoiceRecorder::openPlayer()
{
    m_hasEnded = false;
    m_player = m_ports.players.create(MediaPlayers::Sound);
    connect(m_player.get(), &MediaPlayer::changed, this, &VoiceRecorder::followPlayer);
    m_player->open(m_path);
}

void VoiceRecorder::followPlayer()
{
    const MediaPlayer::State state = m_player->state();
    if (!state.error.isEmpty()) {
        qInfo("[VoiceRecorder] Preview player setup error: %s", qUtf8Printable(state.error));
        closePlayer();
        return;
    }
    // Rewinds once per end: m_hasEnded is set before seek() and pause(), so a changed() that they
    // cause does not do it again.
    if (std::exchange(m_hasEnded, state.hasEnded) != state.hasEnded && state.hasEnded) {
        m_player->seek(0ms);
        m_player->pause();
    }
    emit played();
}

void VoiceRecorder::closePlayer()
{
    if (!m_player)
        return;
    disconnect(m_player.get(), nullptr, this, nullptr);
    // followPlayer() comes here from the player's own signal, so the player must not be deleted on
    // the spot.
    m_player.release()->deleteLater();
    emit played();
}

void VoiceRecorder::togglePlayback()
{
    if (m_phase != Previewing)
        return;
    if (!m_player) {
        qInfo("[VoiceRecorder] Player was null, retrying setup...");
        openPlayer();
    }
    if (isPlaying()) {
        m_player->pause();
        return;
    }
    m_ports.focus.take(*this, [this] { rest(); });
    m_player->play();
}

void VoiceRecorder::seek(qreal fraction)
{
    const qint64 duration = m_player ? m_player->state().duration.count() : 0;
    // Without a known duration there is nothing to seek in; 0.25 of 8000 ms goes to 2000 ms.
    if (duration >= 1)
        m_player->seek(std::chrono::milliseconds(qint64(std::clamp(fraction, 0.0, 1.0) * duration)));
}

qreal VoiceRecorder::progress() const
{
    const qint64 duration = m_player ? m_player->state().duration.count() : 0;
    return duration >= 1 ? std::clamp(position() / duration, 0.0, 1.0) : 0;
}
