#include "mpv_core.h"

#include <QThreadPool>

namespace {

// Each engine ends on a thread of its own. One that still reads what a hostile film says of itself can't be stopped, for up to
// a minute: a few of them would keep all the threads on which the program reads pictures.
struct Ends : QThreadPool
{
    Ends() { setMaxThreadCount(1000); }
};
Q_GLOBAL_STATIC(Ends, ends)

} // namespace

std::shared_ptr<MpvCore> MpvCore::make(MediaPlayers::Kind kind)
{
    const MpvLibrary *mpv = MpvLibrary::load();
    mpv_handle *handle = mpv ? mpv->create() : nullptr;
    if (!handle)
        return nullptr;
    const bool isFilm = kind != MediaPlayers::Sound;
    // Its end takes a while, too: whoever leaves it last doesn't wait for that.
    const std::shared_ptr<MpvCore> core(new MpvCore(*mpv, handle, isFilm), [](MpvCore *core) {
        if (QThreadPool *threads = ends())
            threads->start([core] { delete core; });
        else                                // the program ends
            delete core;
    });
    const std::pair<const char *, const char *> options[] = {
        {"config", "no"}, {"ytdl", "no"}, {"load-scripts", "no"}, {"load-stats-overlay", "no"}, {"load-osd-console", "no"},
        {"load-auto-profiles", "no"}, {"terminal", "no"}, {"osd-level", "0"},
        {"audio-client-name", "Kolta"}, {"title", "Kolta"},         // in the desktop's list of what sounds
        {"idle", "yes"}, {"keep-open", "yes"}, {"pause", "yes"}, {"demuxer", "lavf"},
        {"vd-lavc-o", "max_pixels=40000000"},                       // 8K has 35 million
        {"access-references", "no"}, {"sub-auto", "no"}, {"audio-file-auto", "no"}, {"sid", "no"}, {"audio-display", "no"},
        {"audio-fallback-to-null", "yes"}, {"hwdec", "auto-copy-safe"}, {"cache", "yes"}, {"demuxer-max-bytes", "32MiB"},
        {"demuxer-max-back-bytes", "8MiB"}, {"vo", isFilm ? "libmpv" : "null"}, {"vid", isFilm ? "auto" : "no"},
        {"vd-lavc-threads", kind == MediaPlayers::SmallFilm ? "4" : "0"},           // each holds some pictures; 0 = all cores
        {"scale", "bilinear"}, {"dscale", "bilinear"}, {"cscale", "bilinear"},      // others are black where no driver draws
    };
    for (const auto &[name, value] : options) {
        if (const int error = mpv->setOption(handle, name, value); error < 0)
            qWarning("the player doesn't know %s=%s: %s", name, value, mpv->errorText(error));
    }
    return mpv->initialize(handle) < 0 ? nullptr : core;
}

MpvCore::~MpvCore()
{
    mpv.destroy(handle);
}
