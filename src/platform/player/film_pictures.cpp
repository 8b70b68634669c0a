#include "film_pictures.h"

using film::Pictures;

FilmPictures::FilmPictures(const QSize &size) : m_size(size), m_memory(Pictures::size(quint32(size.width()), quint32(size.height()))) {}

int FilmPictures::rowLength() const
{
    return int(Pictures::row(quint32(m_size.width())) / 4);
}

quint64 FilmPictures::newest()
{
    if (!hasNew())
        return m_count;
    m_own = std::min(waiting().exchange(m_own) & Pictures::place, 2U);
    return ++m_count;
}

const uchar *FilmPictures::pixels() const
{
    return m_memory.data() + Pictures::head + m_own * Pictures::row(quint32(m_size.width())) * size_t(m_size.height());
}
