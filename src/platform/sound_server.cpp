#include "sound_server.h"

#include <QCoreApplication>

#include <pulse/pulseaudio.h>

#include <atomic>
#include <chrono>
#include <optional>
#include <string_view>
#include <thread>

#include <dlfcn.h>
#include <unistd.h>

static constexpr int s_pause = 500'000;                     // µs, until another server is looked for, or this is seen to be over
static constexpr auto s_headsetsTime = std::chrono::milliseconds(1500);      // until it has its microphone; then none is told of
static std::atomic<pid_t> s_busyThread = 0;

void waitForNoSoundServer()
{
    s_busyThread = gettid();
}

// In place of the sound server's library's: it is found first.
extern "C" [[gnu::visibility("default")]] int pa_context_connect(pa_context *context, const char *server, pa_context_flags_t flags,
                                                                 const pa_spawn_api *start)
{
    static const auto s_connect = reinterpret_cast<decltype(&pa_context_connect)>(dlsym(RTLD_NEXT, "pa_context_connect"));
    return gettid() == s_busyThread ? -1 : s_connect(context, server, flags, start);
}

// On a thread of its own, which may end later than who listens.
class SoundWatch::Follower : public std::enable_shared_from_this<Follower>
{
    using steady_clock = std::chrono::steady_clock;

public:
    Follower(std::function<void(const DesktopSound &)> tell, Purpose purpose) : m_tell(std::move(tell)), m_purpose(purpose) {}

    void run()
    {
        for (pa_context_flags_t start = PA_CONTEXT_NOFLAGS; !m_isOver;) {
            const bool hadServer = follow(start);
            if (hadServer || start == PA_CONTEXT_NOFLAGS)
                tell({});
            start = hadServer ? PA_CONTEXT_NOFLAGS : PA_CONTEXT_NOAUTOSPAWN;
            wait();
        }
    }
    void end() { m_isOver = true; }

private:
    // Until something happens, but not for long: the loop misses who wakes it a moment before it sleeps.
    bool wait()
    {
        return pa_mainloop_prepare(m_loop.get(), s_pause) >= 0 && pa_mainloop_poll(m_loop.get()) >= 0 && pa_mainloop_dispatch(m_loop.get()) >= 0;
    }

    // Until that server ends. False: there was none.
    bool follow(pa_context_flags_t start)
    {
        const std::unique_ptr<pa_context, decltype(&pa_context_unref)> server(pa_context_new(pa_mainloop_get_api(m_loop.get()), "Kolta"),
                                                                              pa_context_unref);
        m_hasMicrophone = m_hasHeadset = false;
        m_toldOfMicrophone.reset();
        bool isReady = false;
        pa_context_connect(server.get(), nullptr, start, nullptr);
        do {
            if (pa_context_get_state(server.get()) == PA_CONTEXT_READY && !std::exchange(isReady, true))
                listen(server.get());
            if (m_call && !m_toldOfMicrophone && steady_clock::now() - m_calledAt > s_headsetsTime)
                tell(server.get(), false);
        } while (!m_isOver && PA_CONTEXT_IS_GOOD(pa_context_get_state(server.get())) && wait());
        m_call.reset();
        pa_context_disconnect(server.get());
        return isReady;
    }

    void listen(pa_context *server)
    {
        const auto look = [](pa_context *server, pa_subscription_event_type_t, uint32_t, void *self) {
            pa_operation_unref(pa_context_get_source_info_list(server, &Follower::see, self));
        };
        pa_context_set_subscribe_callback(server, look, this);
        pa_operation_unref(pa_context_subscribe(server, PA_SUBSCRIPTION_MASK_SOURCE, nullptr, nullptr));
        look(server, {}, 0, this);
    }

    static void see(pa_context *server, const pa_source_info *source, int isEnd, void *follower)
    {
        auto *self = static_cast<Follower *>(follower);
        if (!isEnd) {
            const bool hearsWhatIsPlayed = source->monitor_of_sink != PA_INVALID_INDEX;
            self->m_hasMicrophone |= !hearsWhatIsPlayed;
            self->m_hasHeadset |= std::string_view(source->name).starts_with("bluez_");
            return;
        }
        const bool hasMicrophone = std::exchange(self->m_hasMicrophone, false), hasHeadset = std::exchange(self->m_hasHeadset, false);
        if (isEnd < 0)                              // it couldn't say
            return;
        if (hasHeadset && !hasMicrophone && self->m_purpose == Call)
            self->call(server);
        if (hasMicrophone || !self->m_call || self->m_toldOfMicrophone)
            self->tell(server, hasMicrophone);
    }

    // What it hears goes nowhere, be it what the machine plays. From who pauses the desktop takes the microphone back after 2 s, and a
    // headset that is connected anew would get none.
    void call(pa_context *server)
    {
        if (m_call && PA_STREAM_IS_GOOD(pa_stream_get_state(m_call.get())))
            return;
        constexpr pa_sample_spec kind{PA_SAMPLE_U8, 8000, 1};
        constexpr pa_buffer_attr aSecond{.maxlength = ~0U, .tlength = ~0U, .prebuf = ~0U, .minreq = ~0U, .fragsize = 8000};
        const std::unique_ptr<pa_proplist, decltype(&pa_proplist_free)> role(pa_proplist_new(), pa_proplist_free);
        pa_proplist_sets(role.get(), PA_PROP_MEDIA_ROLE, "phone");
        m_call.reset(pa_stream_new_with_proplist(server, "Kolta", &kind, nullptr, role.get()));
        const auto forget = [](pa_stream *stream, size_t size, void *) {
            for (const void *sound; pa_stream_peek(stream, &sound, &size) >= 0 && size > 0;)
                pa_stream_drop(stream);
        };
        pa_stream_set_read_callback(m_call.get(), forget, nullptr);
        pa_stream_connect_record(m_call.get(), nullptr, &aSecond, PA_STREAM_NOFLAGS);
        m_calledAt = steady_clock::now();
    }

    void tell(pa_context *server, bool hasMicrophone)
    {
        if (std::exchange(m_toldOfMicrophone, hasMicrophone) != hasMicrophone)
            tell({pa_context_get_server(server), hasMicrophone});
    }

    void tell(const DesktopSound &sound)
    {
        if (m_isOver)
            return;
        QMetaObject::invokeMethod(qApp, [self = shared_from_this(), sound] {
            if (!self->m_isOver)
                self->m_tell(sound);
        }, Qt::QueuedConnection);
    }

    const std::function<void(const DesktopSound &)> m_tell;
    const Purpose m_purpose;
    std::atomic<bool> m_isOver = false;
    const std::unique_ptr<pa_mainloop, decltype(&pa_mainloop_free)> m_loop{pa_mainloop_new(), pa_mainloop_free};
    bool m_hasMicrophone = false, m_hasHeadset = false;     // of those that were listed so far
    std::optional<bool> m_toldOfMicrophone;                 // none: nothing was told of this server yet
    std::unique_ptr<pa_stream, decltype(&pa_stream_unref)> m_call{nullptr, pa_stream_unref};       // ends with its server's connection
    steady_clock::time_point m_calledAt;
};

SoundWatch::SoundWatch(std::function<void(const DesktopSound &)> tell, Purpose purpose)
    : m_follower(std::make_shared<Follower>(std::move(tell), purpose))
{
    std::thread([follower = m_follower] { follower->run(); }).detach();
}

SoundWatch::~SoundWatch()
{
    m_follower->end();
}
