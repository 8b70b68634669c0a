#pragma once

#include "movie_file.h"

#include <QImageReader>

// An animated picture. Its frames are all shown for the same time, as those of emoji are meant to be.
class PictureMovie : public MovieFile
{
public:
    static std::shared_ptr<PictureMovie> open(const QString &path);

    QImage frame(int number, QSize pixels) override;

private:
    explicit PictureMovie(const QString &path) : m_path(path) {}

    const QString m_path;
    std::unique_ptr<QImageReader> m_reader;             // stands behind the last frame
    int m_next = 0;
    QImage m_last;
};
