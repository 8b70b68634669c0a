#pragma once

#include "apart/film_messages.h"
#include "apart/shared_memory.h"

#include <QSize>

// Memory into which a player's process draws a film. What that writes there is only ever shown.
class FilmPictures
{
public:
    explicit FilmPictures(const QSize &size);

    bool isValid() const { return m_memory.data() != nullptr; }
    int handle() const { return m_memory.handle(); }
    void closeHandle() { m_memory.closeHandle(); }          // the process has it
    bool hasNew() const { return (waiting() & film::Pictures::isNew) != 0; }

    // On the thread that draws the window
    const QSize &size() const { return m_size; }
    int rowLength() const;                  // in pixels
    quint64 newest();                       // its number
    const uchar *pixels() const;            // of that one; they stay until the next is asked for

private:
    std::atomic<std::uint32_t> &waiting() const { return reinterpret_cast<film::Pictures *>(m_memory.data())->waiting; }

    const QSize m_size;
    SharedMemory m_memory;
    quint32 m_own = 1;
    quint64 m_count = 0;
};
