#pragma once

#include <mpv/client.h>
#include <mpv/render_gl.h>

// The player's library with all that it needs is large: it is loaded when the first film or sound is played.
struct MpvLibrary
{
    static const MpvLibrary *load();        // null when it isn't there; on any thread

    // A small film may say that it needs any amount of memory; a picture of 8K takes 100 MB.
    static constexpr std::size_t largestPiece = 128 << 20;
    void (*limitPieces)(std::size_t bytes);     // for all players

    decltype(&mpv_create) create;
    decltype(&mpv_initialize) initialize;
    decltype(&mpv_terminate_destroy) destroy;
    decltype(&mpv_set_option_string) setOption;
    decltype(&mpv_set_property_string) setProperty;
    decltype(&mpv_command_async) command;
    decltype(&mpv_observe_property) observe;
    decltype(&mpv_get_property_async) ask;
    decltype(&mpv_wait_event) waitEvent;
    decltype(&mpv_set_wakeup_callback) setWakeup;
    decltype(&mpv_error_string) errorText;
    decltype(&mpv_render_context_create) createRenderer;
    decltype(&mpv_render_context_free) freeRenderer;
    decltype(&mpv_render_context_render) render;
    decltype(&mpv_render_context_update) whatIsNew;
    decltype(&mpv_render_context_set_update_callback) setUpdate;
};
