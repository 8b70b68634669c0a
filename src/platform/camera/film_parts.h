#pragma once

#include "platform/ffmpeg.h"

// A part of a film, with its sound beside it.
struct FilmPart
{
    QString film;
    QString sound;                          // null without one
    std::chrono::milliseconds length{0};

    void remove() const;
};

// All parts as one film, in a new file; they go. It stays silent when their sound can't be joined to it. Throws CameraError.
QCoro::Task<QString> joinedFilm(QList<FilmPart> parts, QString folder, int audioBitRate, Ffmpeg &ffmpeg);
