#include "sound_server.h"

#include <pulse/pulseaudio.h>

#include <atomic>
#include <memory>

#include <dlfcn.h>
#include <unistd.h>

static constexpr pa_usec_t longestStart = 3 * PA_USEC_PER_SEC;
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

std::string wakeSoundServer()
{
    const std::unique_ptr<pa_mainloop, decltype(&pa_mainloop_free)> loop(pa_mainloop_new(), pa_mainloop_free);
    const std::unique_ptr<pa_context, decltype(&pa_context_unref)> context(pa_context_new(pa_mainloop_get_api(loop.get()), "Kolta"),
                                                                           pa_context_unref);
    const auto giveUp = [](pa_mainloop_api *api, pa_time_event *, const timeval *, void *) { api->quit(api, 0); };
    pa_context_rttime_new(context.get(), pa_rtclock_now() + longestStart, giveUp, nullptr);
    pa_context_connect(context.get(), nullptr, PA_CONTEXT_NOFLAGS, nullptr);
    const auto state = [&] { return pa_context_get_state(context.get()); };
    while (PA_CONTEXT_IS_GOOD(state()) && state() != PA_CONTEXT_READY && pa_mainloop_iterate(loop.get(), true, nullptr) >= 0) {}
    const std::string address = state() == PA_CONTEXT_READY ? pa_context_get_server(context.get()) : "";
    pa_context_disconnect(context.get());
    return address;
}
