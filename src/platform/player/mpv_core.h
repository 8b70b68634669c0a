#pragma once

#include "film_memory.h"
#include "media_player.h"

// A player's engine. The player and whatever draws its picture, on the thread of the window's drawing, share it.
class MpvCore
{
public:
    static std::shared_ptr<MpvCore> make(MediaPlayers::Kind kind);      // null when there can be none; takes its time
    ~MpvCore();
    Q_DISABLE_COPY_MOVE(MpvCore)

    const MpvLibrary &mpv;
    mpv_handle *const handle;

private:
    MpvCore(const MpvLibrary &mpv, mpv_handle *handle, bool isFilm)
        : mpv(mpv), handle(handle), m_watch(isFilm ? watchFilmMemory(mpv) : nullptr)
    {
    }

    const std::shared_ptr<std::jthread> m_watch;
};
