#include "mpv_player.h"

#include <clocale>

#include <fcntl.h>

using namespace std::chrono;

namespace {

constexpr milliseconds noticed{100};        // of its way; less isn't worth a word

milliseconds inMilliseconds(double time) { return duration_cast<milliseconds>(duration<double>(std::max(0.0, time))); }

// Telephones store upright films lying on their side, with a note of how they are to be turned.
QSize seenSize(const mpv_node &picture)
{
    if (picture.format != MPV_FORMAT_NODE_MAP)
        return {};
    const mpv_node_list &facts = *picture.u.list;
    const auto number = [&facts](QByteArrayView name) {
        for (int i = 0; i < facts.num; ++i) {
            if (name == facts.keys[i] && facts.values[i].format == MPV_FORMAT_INT64)
                return int(facts.values[i].u.int64);
        }
        return 0;
    };
    const QSize stored(number("dw"), number("dh"));
    return number("rotate") % 180 == 90 ? stored.transposed() : stored;
}

} // namespace

MpvPlayer::MpvPlayer(MediaPlayers::Kind kind, Worker &worker) : m_kind(kind), m_isDrawn(kind == MediaPlayers::Sound)
{
    prepare(&worker);
}

QCoro::Task<> MpvPlayer::prepare(Worker *worker)
{
    const QPointer<MpvPlayer> self(this);
    const auto make = [kind = m_kind] { return MpvCore::make(kind); };
    const std::shared_ptr<MpvCore> core = co_await worker->run(make);
    if (self)
        begin(core);
}

MpvPlayer::~MpvPlayer()
{
    if (m_core)
        m_core->mpv.setWakeup(m_core->handle, nullptr, nullptr);
}

void MpvPlayer::begin(const std::shared_ptr<MpvCore> &core)
{
    if (!core) {
        State state;
        state.error = QStringLiteral("there is no player on this machine");
        set(state);
        return;
    }
    m_core = core;
    const std::pair<const char *, mpv_format> observed[] = {
        {"time-pos", MPV_FORMAT_DOUBLE}, {"duration", MPV_FORMAT_DOUBLE}, {"pause", MPV_FORMAT_FLAG}, {"paused-for-cache", MPV_FORMAT_FLAG},
        {"eof-reached", MPV_FORMAT_FLAG}, {"video-out-params", MPV_FORMAT_NODE}};
    for (const auto &[name, format] : observed)
        core->mpv.observe(core->handle, 0, name, format);
    core->mpv.setWakeup(core->handle, wake, this);
    for (const auto &[name, value] : std::exchange(m_waiting, {}))
        setProperty(name, value);
    emit cored();
    load();
}

// On a thread of the engine's; events are taken on the player's own.
void MpvPlayer::wake(void *player)
{
    auto *self = static_cast<MpvPlayer *>(player);
    QMetaObject::invokeMethod(self, [self] { self->takeEvents(); }, Qt::QueuedConnection);
}

void MpvPlayer::setDrawn()
{
    m_isDrawn = true;
    load();
}

void MpvPlayer::open(const QString &source)
{
    m_source = source;
    m_isRead = false;
    m_end.stop();
    set({});
    load();
}

void MpvPlayer::open(int handle)
{
    open("fdclose://" + QString::number(fcntl(handle, F_DUPFD_CLOEXEC, 0)));
}

void MpvPlayer::load()
{
    if (!m_core || !m_isDrawn || m_source.isNull())
        return;
    if (m_kind == MediaPlayers::Sound)
        m_beginning.emplace();
    m_opened = std::exchange(m_source, {}).toUtf8();
    read(m_opened, "mov,mp4,m4a,3gp,3g2,mj2,matroska,webm,avi,ogg,mp3,wav,aac,flac,amr,caf,aiff,asf,gif,mpeg,mpegts", 16);
}

// Films with dozens of subtitles are usual there alone. What comes from an address can't be asked before what it is.
bool MpvPlayer::readAsMatroska()
{
    const QByteArray source = std::exchange(m_opened, {});
    if (!source.isEmpty())
        read(source, "matroska,webm", 40);
    return !source.isEmpty();
}

// What comes from others is opened only as what it should be: a list of other files, say, is no film. Each of its streams may
// take a lot of memory.
void MpvPlayer::read(const QByteArray &source, const QByteArray &formats, int mostStreams)
{
    setProperty("demuxer-lavf-o", "format_whitelist=%" + QByteArray::number(formats.size()) + '%' + formats
                                      + ",max_streams=" + QByteArray::number(mostStreams));
    command({"loadfile", source});
}

void MpvPlayer::setPaused(bool isPaused)
{
    m_isWanted = !isPaused;
    m_end.stop();
    setProperty("pause", isPaused ? "yes" : "no");
    askForEnd();
}

void MpvPlayer::seek(milliseconds position)
{
    if (!state().isReady) {
        m_start = position;
        return;
    }
    command({"seek", QByteArray::number(double(position.count()) / 1000, 'f', 3), "absolute+exact"});
}

void MpvPlayer::setLooping(bool isLooping) { setProperty("loop-file", isLooping ? "inf" : "no"); }

void MpvPlayer::setVolume(double volume)
{
    m_isSilent = volume <= 0;
    setProperty("aid", volume > 0 ? "auto" : "no");         // silence needs no sound card
    setProperty("volume", QByteArray::number(100 * volume, 'f', 1));
}

void MpvPlayer::setCovering(bool isCovering) { setProperty("panscan", isCovering ? "1" : "0"); }

void MpvPlayer::setProperty(const char *name, const QByteArray &value)
{
    if (m_core)
        command({"set", name, value});
    else
        m_waiting.append({name, value});
}

void MpvPlayer::command(std::initializer_list<QByteArray> words)
{
    QList<const char *> arguments;
    for (const QByteArray &word : words)
        arguments.append(word.constData());
    arguments.append(nullptr);
    m_core->mpv.command(m_core->handle, 0, arguments.data());       // it takes a copy
}

void MpvPlayer::takeEvents()
{
    if (!m_core)
        return;
    State now = state();
    for (;;) {
        const mpv_event *event = m_core->mpv.waitEvent(m_core->handle, 0);
        if (event->event_id == MPV_EVENT_NONE)
            break;
        if (event->event_id == MPV_EVENT_PROPERTY_CHANGE || (event->event_id == MPV_EVENT_GET_PROPERTY_REPLY && event->error >= 0))
            take(*static_cast<mpv_event_property *>(event->data), now);
        if (event->event_id == MPV_EVENT_SEEK)
            setRead(false, now);
        if (event->event_id == MPV_EVENT_PLAYBACK_RESTART) {
            m_beginning.reset();
            askForEnd();
        }
        if (event->event_id == MPV_EVENT_FILE_LOADED && m_kind == MediaPlayers::Sound)
            now.isReady = true;
        else if (event->event_id == MPV_EVENT_FILE_LOADED)
            m_core->mpv.ask(m_core->handle, 0, "vid", MPV_FORMAT_STRING);
        if (event->event_id != MPV_EVENT_END_FILE)
            continue;
        const auto &end = *static_cast<mpv_event_end_file *>(event->data);
        if (end.reason == MPV_END_FILE_REASON_ERROR && end.error == MPV_ERROR_UNKNOWN_FORMAT && readAsMatroska())
            continue;
        if (end.reason == MPV_END_FILE_REASON_ERROR && end.error == MPV_ERROR_NOTHING_TO_PLAY && m_isSilent)
            now.isReady = true;             // there is only its sound
        else if (end.reason == MPV_END_FILE_REASON_ERROR)
            now.error = QString::fromUtf8(m_core->mpv.errorText(end.error));
        if (end.reason == MPV_END_FILE_REASON_ERROR)
            m_beginning.reset();
    }
    if (now.isReady && !state().isReady && m_start) {
        set(now);
        seek(*std::exchange(m_start, {}));
    }
    const milliseconds before = state().position;
    State still = now;
    still.position = before;
    const bool isBack = now.position == 0ms && before != 0ms;
    if (still != state() || abs(now.position - before) >= noticed || isBack)
        set(now);
}

void MpvPlayer::take(const mpv_event_property &property, State &state)
{
    const QByteArrayView name(property.name);
    if (property.format == MPV_FORMAT_DOUBLE) {
        const milliseconds time = inMilliseconds(*static_cast<double *>(property.data));
        (name == "duration" ? state.duration : state.position) = time;
    } else if (property.format == MPV_FORMAT_NODE) {
        state.size = seenSize(*static_cast<mpv_node *>(property.data));
        state.isReady = state.isReady || !state.size.isEmpty();
    } else if (property.format == MPV_FORMAT_STRING) {      // the picture that was chosen: a film may consist of sound alone
        state.isReady = state.isReady || QByteArrayView(*static_cast<char **>(property.data)) == "no";
    } else if (property.format == MPV_FORMAT_FLAG) {
        const bool is = *static_cast<int *>(property.data);
        if (name == "pause") {
            state.isPlaying = !is;
            state.hasEnded = state.hasEnded || (is && m_isRead && m_isWanted);
        } else if (name == "eof-reached") {
            setRead(is, state);
        } else {
            state.isBuffering = is;
        }
    }
}

// The engine doesn't tell of an end that it came to while it paused.
void MpvPlayer::askForEnd()
{
    if (m_core && m_isWanted)
        m_core->mpv.ask(m_core->handle, 0, "eof-reached", MPV_FORMAT_FLAG);
}

// What was read has yet to be heard. The engine pauses by itself then, but not where there was hardly anything left.
void MpvPlayer::setRead(bool isRead, State &state)
{
    m_isRead = isRead;
    if (!isRead) {
        m_end.stop();
        state.hasEnded = false;
    } else if (m_isWanted && !state.hasEnded) {
        m_end.start(std::max(0ms, state.duration - state.position) + 300ms, [this] {
            State now = this->state();
            now.hasEnded = true;
            set(now);
        });
    }
}

std::unique_ptr<MediaPlayer> MpvPlayers::create(Kind kind)
{
    std::setlocale(LC_NUMERIC, "C");                        // the engine wants its numbers with a point
    return std::make_unique<MpvPlayer>(kind, m_worker);
}
