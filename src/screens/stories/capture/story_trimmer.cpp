#include "story_trimmer.h"

#include "platform/folders.h"
#include "providers/media/audio_focus.h"
#include "providers/session_providers.h"
#include "story_length.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/time_text.h"
#include "widgets/engine/engine_object.h"

#include <QFileInfo>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

constexpr int timeLineLabels = 8;
constexpr milliseconds longestFrame = 200ms;        // the picture that is shown at a time began before it

} // namespace

void StoryTrimmer::open(const QString &path)
{
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    m_frameFolder.emplace(providers.folders.temporary + "/story_frames_XXXXXX"_L1);
    open(path, providers.films);
}

void StoryTrimmer::open(const QString &path, FilmServices &services)
{
    m_path = path;
    m_film = std::make_unique<FilmPlayback>(services, Film{.file = path}, FilmPlayback::Manner{.isCovering = true, .name = "StoryTrimmer"});
    connect(m_film.get(), &FilmPlayback::moved, this, &StoryTrimmer::follow);
    connect(m_film.get(), &FilmPlayback::changed, this, [this] {
        follow();
        emit changed();
    });
    m_film->load();
}

void StoryTrimmer::follow()
{
    emit moved();
    if (!m_error.isEmpty())
        return;
    if (m_film->phase() == FilmPlayback::Failed)
        fail(fixedText<"storyFilmNotPlayed">());
    if (m_film->phase() != FilmPlayback::Ready)
        return;
    const MediaPlayer::State state = player()->state();
    if (!m_isReady)
        begin();
    else if (state.position >= m_start - longestFrame && (state.position < m_end || m_end == m_duration))
        m_isReturning = false;
    else if (state.isPlaying && !m_isTrimming && !std::exchange(m_isReturning, true))
        player()->seek(m_start);
}

void StoryTrimmer::begin()
{
    m_duration = player()->state().duration;
    if (player()->state().size.isEmpty() || m_duration < shortestStory) {
        fail(player()->state().size.isEmpty() ? fixedText<"storyFilmHasNoPicture">() : fixedText<"storyFilmTooShort">());
        return;
    }
    m_end = std::min(m_duration, longestStory);
    m_isReady = true;
    emit trimmed();
    emit changed();
    play();
    if (m_frameFolder)
        inBackground(readFrames());
}

void StoryTrimmer::fail(const QString &why)
{
    m_error = fixedText<"storyFilmNotOpened">().arg(why);
    m_isReady = false;
    pause();
    emit changed();
}

QCoro::Task<> StoryTrimmer::readFrames()
{
    const Turn life = m_life.current();
    for (int frame = 0; frame < frameCount(); ++frame) {
        const QString picture = m_frameFolder->filePath(u"%1.jpg"_s.arg(frame));
        const milliseconds time = m_duration * (2 * frame + 1) / (2 * frameCount());
        const QStringList arguments = Ffmpeg::quietly() + QStringList{"-ss", u"%1ms"_s.arg(time.count())} + Ffmpeg::input(m_path)
            + QStringList{"-map", "0:v:0", "-vf", "scale=160:-2", "-frames:v", "1", Ffmpeg::address(picture)};
        const Ffmpeg::Run run = m_ffmpeg.start({m_path, picture}, u"ffmpeg"_s, arguments, 30s);
        const std::optional<QByteArray> output = co_await run.output;
        if (!life.isCurrent() || !output)
            co_return;
        m_frames.append(QFileInfo::exists(picture) ? picture : QString());
        emit framesChanged();
    }
}

// Playing

void StoryTrimmer::setShown(bool isShown)
{
    if (std::exchange(m_isShown, isShown) == isShown)
        return;
    if (m_film) {
        m_film->setSeen(isShown);
        if (isShown)
            m_film->load();                 // where it was
        else
            pause();
    }
    emit changed();
}

void StoryTrimmer::togglePlay()
{
    if (isPlaying())
        pause();
    else if (m_isReady && player())
        restart();
}

void StoryTrimmer::restart()
{
    pause();
    m_isReturning = true;
    player()->seek(m_start + 250ms < m_end ? m_start + 250ms : m_start);
    m_restart.start(120ms, [this] { play(); });
}

void StoryTrimmer::play()
{
    if (!m_isShown || !player())
        return;
    if (QQmlEngine *engine = qmlEngine(this))
        engineObject<SessionProviders>(engine)->audioFocus.take(*this, [this] { pause(); });
    player()->play();
}

void StoryTrimmer::pause()
{
    m_restart.stop();
    if (player())
        player()->pause();
}

// Trimming

void StoryTrimmer::drag(Grip grip, int time)
{
    if (!m_isReady || !player())
        return;
    const milliseconds wanted(time), length = m_end - m_start;
    if (grip == Start) {
        m_start = std::clamp(wanted, std::max(0ms, m_end - longestStory), m_end - shortestStory);
    } else if (grip == End) {
        m_end = std::clamp(wanted, m_start + shortestStory, std::min(m_duration, m_start + longestStory));
    } else {
        m_start = std::clamp(wanted, 0ms, m_duration - length);
        m_end = m_start + length;
    }
    m_isTrimming = true;
    pause();
    player()->seek(grip == End ? m_end - longestFrame : m_start);       // shows where it is cut
    emit trimmed();
}

void StoryTrimmer::letGo()
{
    if (std::exchange(m_isTrimming, false) && player())
        restart();
}

QStringList StoryTrimmer::timeLine() const
{
    QStringList labels;
    for (int label = 0; label < timeLineLabels; ++label) {
        const qint64 seconds = (m_duration * label / (timeLineLabels - 1) + 500ms) / 1s;
        labels.append(seconds < 60 ? u"%1s"_s.arg(seconds) : time_text::countdown(seconds));
    }
    return labels;
}

QString StoryTrimmer::lengthLine() const
{
    return fixedText<"storyLengthLine">().arg(time_text::withinHour((m_end - m_start) / 1s), time_text::withinHour(longestStory / 1s));
}

// Opening and dragging keep the part's length within the limits.
void StoryTrimmer::confirm(StoryDraft *draft)
{
    if (!m_isReady)
        return;
    StoryEditResult result = draft->resultFor(m_path);
    result.isVideo = true;
    if (m_end - m_start != m_duration) {
        result.trimStartMs = start();
        result.trimEndMs = end();
    }
    emit made(QVariant::fromValue(result));
}
