#include "sound_server.h"

#include <pulse/pulseaudio.h>

#include <memory>

static constexpr pa_usec_t longestStart = 3 * PA_USEC_PER_SEC;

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
