#include "mpv_library.h"

#include <QLibrary>

namespace {

template<typename Function>
bool find(QLibrary &library, Function &function, const char *name)
{
    function = reinterpret_cast<Function>(library.resolve(name));
    return function;
}

// It belongs to what unpacks the films, below the player.
void limitMemory(QLibrary &player, MpvLibrary &functions)
{
    if (!find(player, functions.limitPieces, "av_max_alloc")) {
        qWarning("films may take any amount of memory: %s", qUtf8Printable(player.errorString()));
        functions.limitPieces = [](std::size_t) {};
    }
    functions.limitPieces(MpvLibrary::largestPiece);
}

const MpvLibrary *open()
{
    static MpvLibrary s_functions;
    QLibrary library(QStringLiteral("mpv"), 2);
    MpvLibrary &all = s_functions;
    const bool isThere = library.load() && find(library, all.create, "mpv_create") && find(library, all.initialize, "mpv_initialize")
        && find(library, all.destroy, "mpv_terminate_destroy") && find(library, all.setOption, "mpv_set_option_string")
        && find(library, all.setProperty, "mpv_set_property_string") && find(library, all.command, "mpv_command_async")
        && find(library, all.observe, "mpv_observe_property") && find(library, all.ask, "mpv_get_property_async")
        && find(library, all.waitEvent, "mpv_wait_event")
        && find(library, all.setWakeup, "mpv_set_wakeup_callback") && find(library, all.errorText, "mpv_error_string")
        && find(library, all.createRenderer, "mpv_render_context_create") && find(library, all.freeRenderer, "mpv_render_context_free")
        && find(library, all.whatIsNew, "mpv_render_context_update")
        && find(library, all.render, "mpv_render_context_render") && find(library, all.setUpdate, "mpv_render_context_set_update_callback");
    if (!isThere) {
        qWarning("films and sounds can't be played: %s", qUtf8Printable(library.errorString()));
        return nullptr;
    }
    limitMemory(library, all);
    return &all;
}

} // namespace

const MpvLibrary *MpvLibrary::load()
{
    static const MpvLibrary *s_library = open();
    return s_library;
}
