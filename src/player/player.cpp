#include "player.h"

#include "apart/message_socket.h"
#include "apart/small_program.h"
#include "confined/process.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <string_view>
#include <thread>
#include <utility>

#include <mpv/stream_cb.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/mman.h>
#include <unistd.h>

using namespace film;
using namespace std::chrono;

namespace {

constexpr double s_patienceForSound = 10;           // seconds; the gate gives up a server that hangs before
constexpr double s_noticed = 0.1;                   // seconds of its way; less isn't worth a word
constexpr unsigned s_mostThreads = 8;               // each holds some pictures

// What others send is opened only as what it should be: a list of other files, say, is no film.
constexpr char s_formats[] = "format_whitelist=[mov,mp4,m4a,3gp,3g2,mj2,matroska,webm,avi,ogg,mp3,wav,aac,flac,amr,caf,aiff,asf,gif,mpeg,mpegts]";

// All colours are drawn as they come: what adapts them spoils those of small and of very bright films. See ScreenColours.
constexpr const char *s_colours = "format:primaries=bt.709:gamma=bt.1886";

mpv_handle *start(Start::Kind kind, bool hasSound)
{
    const bool isFilm = kind != Start::Sound;
    const std::string threads = std::to_string(kind == Start::SmallFilm ? 4 : std::clamp(std::thread::hardware_concurrency(), 1U, s_mostThreads));
    const std::string picture = "max_pixels=" + std::to_string(mostPixelsOfPicture);
    const std::pair<const char *, const char *> options[] = {
        {"config", "no"}, {"ytdl", "no"}, {"load-scripts", "no"}, {"load-stats-overlay", "no"}, {"load-osd-console", "no"},
        {"load-auto-profiles", "no"}, {"terminal", "no"}, {"osd-level", "0"},
        {"audio-client-name", "Kolta"}, {"title", "Kolta"},         // in the desktop's list of what sounds
        {"idle", "yes"}, {"keep-open", "yes"}, {"pause", "yes"}, {"hr-seek", "yes"}, {"demuxer", "lavf"}, {"demuxer-lavf-o", s_formats},
        {"access-references", "no"}, {"sub-auto", "no"}, {"audio-file-auto", "no"}, {"sid", "no"}, {"audio-display", "no"},
        {"ao", "pulse,pipewire,alsa"}, {"audio-fallback-to-null", "yes"}, {"gapless-audio", "yes"}, {"aid", hasSound ? "auto" : "no"},
        {"demuxer-max-bytes", "32MiB"}, {"demuxer-max-back-bytes", "8MiB"},
        {"vo", isFilm ? "libmpv" : "null"}, {"vid", isFilm ? "auto" : "no"},
        {"vd-lavc-o", picture.c_str()}, {"vd-lavc-threads", threads.c_str()},
        {"video-rotate", "no"},                                     // what draws them crashes over films that lie on their side
        {"sws-scaler", "bilinear"}, {"sws-fast", "yes"}, {"zimg-scaler", "bilinear"}, {"zimg-dither", "no"},
        {"zimg-threads", kind == Start::SmallFilm ? "1" : "auto"}};
    mpv_handle *engine = mpv_create();
    for (const auto &[name, value] : options) {
        if (const int error = mpv_set_option_string(engine, name, value); error < 0)
            std::fprintf(stderr, "the player doesn't know %s=%s: %s\n", name, value, mpv_error_string(error));
    }
    mpv_initialize(engine);
    return engine;
}

const mpv_node *factOf(const mpv_node &picture, const char *name)
{
    if (picture.format != MPV_FORMAT_NODE_MAP)
        return nullptr;
    const mpv_node_list &facts = *picture.u.list;
    for (int i = 0; i < facts.num; ++i) {
        if (std::strcmp(facts.keys[i], name) == 0)
            return &facts.values[i];
    }
    return nullptr;
}

// Half a second of it in stereo, as a file.
std::string silence()
{
    constexpr std::uint32_t rate = 48000, size = rate * 2;
    const auto number = [](std::uint32_t number, int size) { return std::string(reinterpret_cast<const char *>(&number), size); };
    return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(2, 2) + number(rate, 4) + number(rate * 4, 4)
        + number(4, 2) + number(16, 2) + "data" + number(size, 4) + std::string(size, 0);
}

} // namespace

Player::Player(Start::Kind kind, bool hasSound)
    : m_kind(kind), m_hasSound(hasSound), m_wakeup(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), m_engine(start(kind, hasSound))
{
    const auto wake = [](void *player) { static_cast<Player *>(player)->wake(); };
    if (kind != Start::Sound)
        m_canvas.emplace(m_engine, wake, this);
    mpv_set_wakeup_callback(m_engine, wake, this);
    const std::pair<const char *, mpv_format> observed[] = {
        {"time-pos", MPV_FORMAT_DOUBLE}, {"duration", MPV_FORMAT_DOUBLE}, {"pause", MPV_FORMAT_FLAG}, {"core-idle", MPV_FORMAT_FLAG},
        {"eof-reached", MPV_FORMAT_FLAG}, {"video-params", MPV_FORMAT_NODE}, {"video-out-params", MPV_FORMAT_NODE},
        {"current-ao", MPV_FORMAT_STRING}};
    for (const auto &[name, format] : observed)
        mpv_observe_property(m_engine, 0, name, format);
}

void Player::wake() const
{
    eventfd_write(m_wakeup, 1);
}

// What is open stays open for the next file, whatever that sounds like.
void Player::openSound()
{
    const int file = memfd_create("silence", MFD_CLOEXEC);
    const std::string content = silence();
    if (write(file, content.data(), content.size()) < 0)
        return;
    command({"loadfile", ("fdclose://" + std::to_string(file)).c_str()});
    for (;;) {
        const mpv_event_id event = mpv_wait_event(m_engine, s_patienceForSound)->event_id;
        if (event == MPV_EVENT_PLAYBACK_RESTART || event == MPV_EVENT_END_FILE || event == MPV_EVENT_NONE)
            return;
    }
}

std::string Player::soundOutput() const
{
    char *const name = mpv_get_property_string(m_engine, "current-ao");
    const std::string output = name ? name : "";
    mpv_free(name);
    return output;
}

void Player::serve()
{
    if (m_canvas)
        mpv_hook_add(m_engine, 0, "on_preloaded", 0);
    for (;;) {
        pollfd places[] = {{SmallProgram::socketHandle, POLLIN, 0}, {m_wakeup, POLLIN, 0}};
        if (poll(places, 2, timeLeft()) == 0)
            end();
        if (places[0].revents) {
            Command command;
            int handle;
            if (!receiveMessage(SmallProgram::socketHandle, command, handle))
                return;
            take(command, handle);
        }
        if (places[1].revents) {
            eventfd_t count;
            eventfd_read(m_wakeup, &count);
            takeEvents();
            if (m_canvas && m_canvas->hasNew())
                draw();
        }
        tell();
    }
}

// What the program wants

void Player::set(const char *name, const std::string &value) const
{
    command({"set", name, value.c_str()});
}

void Player::command(std::initializer_list<const char *> words) const
{
    std::array<const char *, 8> arguments{};
    std::copy(words.begin(), words.end(), arguments.begin());
    mpv_command_async(m_engine, 0, arguments.data());
}

void Player::take(const Command &command, int handle)
{
    switch (command.kind) {
    case Command::Open: return open(handle);
    case Command::Pause: return setPaused(command.value != 0);
    case Command::Seek: return seek(command.value);
    case Command::Loop: return set("loop-file", command.value != 0 ? "inf" : "no");
    case Command::Volume: return set("volume", std::to_string(command.value * 100));
    case Command::Cover: return set("panscan", command.value != 0 ? "1" : "0");
    case Command::Draw:
        m_canvas->drawInto(handle, command.width, command.height);
        if (m_state.width > 0)                      // the picture is there already
            draw();
    }
}

void Player::open(int handle)
{
    confined::spendAtMost(seconds(mostSeconds));
    m_source = std::make_unique<Source>(handle, [this] { wake(); });
    mpv_stream_cb_add_ro(m_engine, "program", m_source.get(), [](void *source, char *, mpv_stream_cb_info *info) {
        static_cast<Source *>(source)->begin();
        info->cookie = source;
        info->read_fn = [](void *source, char *buffer, uint64_t most) { return static_cast<Source *>(source)->read(buffer, most); };
        info->seek_fn = [](void *source, int64_t position) { return static_cast<Source *>(source)->seek(position); };
        info->size_fn = [](void *source) {
            const std::int64_t size = static_cast<Source *>(source)->size();
            return size < 0 ? std::int64_t(MPV_ERROR_UNSUPPORTED) : size;
        };
        info->close_fn = [](void *) {};
        return 0;
    });
    if (m_start)
        set("start", std::to_string(*std::exchange(m_start, {})));
    set("cache", m_source->isFile() ? "no" : "yes");        // what lies on the disk needn't take memory, too
    command({"loadfile", "program://"});
    setPaused(!m_isWanted);
}

void Player::seek(double position)
{
    if (m_isLoaded)
        command({"seek", std::to_string(position).c_str(), "absolute+exact"});
    else
        m_start = m_state.position = position;
}

void Player::setPaused(bool isPaused)
{
    const bool goesOn = !std::exchange(m_isWanted, !isPaused) && !isPaused;
    if (!m_source)                                  // the silence would be played
        return;
    m_end.reset();
    set("pause", isPaused ? "yes" : "no");
    askForEnd();
    if (goesOn && m_canvas && m_hasPlayed)
        ask("seeking", MPV_FORMAT_FLAG);
}

// What the engine says

void Player::takeEvents()
{
    for (;;) {
        const mpv_event &event = *mpv_wait_event(m_engine, 0);
        switch (event.event_id) {
        case MPV_EVENT_NONE:
            return;
        case MPV_EVENT_GET_PROPERTY_REPLY:
        case MPV_EVENT_PROPERTY_CHANGE:
            if (event.error >= 0)
                take(*static_cast<mpv_event_property *>(event.data));
            break;
        case MPV_EVENT_HOOK:
            turnUpright();
            mpv_hook_continue(m_engine, static_cast<mpv_event_hook *>(event.data)->id);
            break;
        case MPV_EVENT_START_FILE:
            m_hasBegun = true;
            break;
        case MPV_EVENT_FILE_LOADED:
            if (!m_hasBegun)                        // the silence took its time
                break;
            m_isLoaded = true;
            set("start", "none");                   // or it would begin there again and again
            if (m_start)
                seek(*m_start);
            if (m_kind == Start::Sound)
                m_state.isReady = 1;
            else
                ask("vid", MPV_FORMAT_STRING);
            break;
        case MPV_EVENT_SEEK:
            setRead(false);
            if (m_canvas)
                m_canvas->expectOther();
            break;
        case MPV_EVENT_PLAYBACK_RESTART:
            m_hasPlayed = m_hasBegun;
            askForEnd();
            if (m_canvas && m_hasBegun && m_canvas->hasMissed() && m_state.width > 0)
                draw();
            break;
        case MPV_EVENT_END_FILE: {
            const auto &end = *static_cast<mpv_event_end_file *>(event.data);
            if (!m_source || end.reason != MPV_END_FILE_REASON_ERROR)       // that was the silence
                break;
            if (end.error == MPV_ERROR_NOTHING_TO_PLAY && !m_hasSound)
                m_state.isReady = 1;                // there is only its sound
            else
                m_state.error = end.error;
            break;
        }
        default:
            break;
        }
    }
}

void Player::take(const mpv_event_property &property)
{
    const std::string_view name = property.name;
    if (!m_source)
        return;
    if (property.format == MPV_FORMAT_DOUBLE && m_hasBegun) {
        (name == "duration" ? m_state.duration : m_state.position) = *static_cast<double *>(property.data);
    } else if (property.format == MPV_FORMAT_NODE) {
        const auto &picture = *static_cast<mpv_node *>(property.data);
        name == "video-params" ? takeCurve(picture) : takeSize(picture);
    } else if (name == "current-ao") {
        if (std::exchange(m_hasOutput, property.format == MPV_FORMAT_STRING))       // else the engine has found another one
            ask("aid", MPV_FORMAT_STRING);          // a film without sound has left the server by itself
    } else if (name == "aid") {
        // The sound server has ended: for the last of it the engine would wait for ever, or pauses as if it had been heard.
        if (m_isLoaded && !m_state.hasEnded && std::string_view(*static_cast<char **>(property.data)) != "no") {
            m_state.hasLostSound = 1;
            seek(m_state.position);
            setPaused(!m_isWanted);
        }
    } else if (property.format == MPV_FORMAT_STRING) {      // the picture that was chosen: a film may consist of sound alone
        m_state.isReady |= std::string_view(*static_cast<char **>(property.data)) == "no";
    } else if (property.format == MPV_FORMAT_FLAG) {
        const bool is = *static_cast<int *>(property.data);
        if (name == "pause") {
            m_state.isPlaying = !is;
            m_state.hasEnded |= is && m_isRead && m_isWanted;
        } else if (name == "eof-reached") {
            setRead(is);
        } else if (name == "seeking") {
            if (is)                                 // it was paused as it began anew: the engine would never get there
                command({"seek", "0", "relative+exact"});
        } else {
            m_isStalled = is;
        }
    }
}

void Player::takeSize(const mpv_node &picture)
{
    if (const mpv_node *width = factOf(picture, "dw"))
        m_state.width = std::uint32_t(width->u.int64);
    if (const mpv_node *height = factOf(picture, "dh"))
        m_state.height = std::uint32_t(height->u.int64);
    m_state.isReady |= m_state.width > 0;
}

void Player::takeCurve(const mpv_node &picture)
{
    const mpv_node *fact = factOf(picture, "gamma");
    const std::string_view name = fact ? fact->u.string : "";
    const auto curve = name == "hlg" ? ScreenColours::Hlg : name == "pq" ? ScreenColours::Pq : ScreenColours::None;
    m_canvas->setCurve(curve);
    if (curve != ScreenColours::None && m_state.width > 0)      // the first picture may be there already
        draw();
}

// Telephones store upright films lying on their side, with a note of how they are to be turned.
void Player::turnUpright() const
{
    const auto read = [this](std::int64_t track, const char *fact, mpv_format format, auto &value) {
        return mpv_get_property(m_engine, ("track-list/" + std::to_string(track) + fact).c_str(), format, &value) >= 0;
    };
    std::int64_t angle = 0;
    char *kind = nullptr;
    for (std::int64_t track = 0; angle == 0 && read(track, "/type", MPV_FORMAT_STRING, kind); ++track) {
        if (std::strcmp(kind, "video") == 0)
            read(track, "/demux-rotation", MPV_FORMAT_INT64, angle);
        mpv_free(kind);
    }
    const char *turn = angle == 90 ? ",lavfi=[transpose=clock]" : angle == 180 ? ",lavfi=[hflip,vflip]" : angle == 270 ? ",lavfi=[transpose=cclock]" : "";
    mpv_set_property_string(m_engine, "vf", (s_colours + std::string(turn)).c_str());
}

// The engine doesn't tell of an end that it came to while it paused.
void Player::askForEnd() const
{
    if (m_isWanted)
        ask("eof-reached", MPV_FORMAT_FLAG);
}

// What was read has yet to be heard. The engine pauses by itself then, but not where there was hardly anything left.
void Player::setRead(bool isRead)
{
    m_isRead = isRead;
    m_end.reset();
    if (!isRead)
        m_state.hasEnded = 0;
    else if (m_isWanted && !m_state.hasEnded)
        m_end = steady_clock::now() + milliseconds(std::int64_t(1000 * std::clamp(m_state.duration - m_state.position, 0., 3600.)) + 300);
}

int Player::timeLeft() const
{
    return m_end ? int(std::max(0ms, ceil<milliseconds>(*m_end - steady_clock::now())).count()) : -1;
}

void Player::end()
{
    m_end.reset();
    m_state.hasEnded = 1;
}

// What the program hears

void Player::tell()
{
    if (m_source) {
        // A film that should play and stands still waits: for the rest of it, or for a place that it was sent to.
        const bool isWaiting = m_canvas && m_isWanted && m_isStalled && !m_isRead && !m_state.hasEnded;
        m_state.isBuffering = m_state.isReady ? isWaiting : m_source->isWaiting();
        if (m_source->isBroken() && m_state.error == 0)
            m_state.error = MPV_ERROR_LOADING_FAILED;
    }
    if (m_state.isReady && !m_told.isReady)
        confined::spendAtMost(0s);
    News still = m_state;
    still.position = m_told.position;
    const bool isBack = m_state.position == 0 && m_told.position != 0;
    if (!isBack && std::memcmp(&still, &m_told, sizeof still) == 0 && std::abs(m_state.position - m_told.position) < s_noticed)
        return;
    m_told = m_state;
    sendMessage(SmallProgram::socketHandle, m_told);
}

void Player::draw()
{
    if (m_canvas->draw())
        sendMessage(SmallProgram::socketHandle, News{.kind = News::Picture});
}
