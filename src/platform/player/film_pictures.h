#pragma once

#include "apart/film_messages.h"
#include "apart/picture_passage.h"

#include <QSize>

// A film's pictures in one size, as a player's process draws them. What that writes there is only ever shown.
class FilmPictures : public PicturePassage
{
public:
    explicit FilmPictures(const QSize &size)
        : PicturePassage(Reading, film::rowSize(quint32(size.width())) * size_t(size.height())), m_size(size) {}

    const QSize &size() const { return m_size; }
    int rowLength() const { return int(film::rowSize(quint32(m_size.width())) / 4); }       // in pixels
    quint64 newest() { return m_count += take().has_value(); }      // its number; it lies in the place until the next is asked for

private:
    const QSize m_size;
    quint64 m_count = 0;
};
