#pragma once

#include "movie_file.h"
#include "platform/picture_reader.h"

// An animated picture. Its frames are all shown for the same time, as those of emoji are meant to be.
class PictureMovie : public MovieFile
{
public:
    static std::shared_ptr<PictureMovie> open(const QString &path, std::stop_token stop);

    QList<QImage> frames(const QList<int> &numbers, QSize pixels) override;

private:
    QImage frame(int number, QSize pixels);

    PictureMovie(const QString &path, std::stop_token stop) : m_path(path), m_stop(std::move(stop)) {}

    const QString m_path;
    const std::stop_token m_stop;
    std::shared_ptr<PictureReader> m_reader;            // stands behind the last frame
    int m_next = 0;
    QImage m_last;
};
