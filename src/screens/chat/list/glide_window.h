#pragma once

#include "database/media_dims_cache.h"
#include "widgets/engine/engine_object.h"

// Open while a sent or new message settles in a conversation. All that changes its size meanwhile moves as the list
// does, and media keep the shape that they have.
class GlideWindow : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool open READ isOpen NOTIFY changed)

public:
    explicit GlideWindow(MediaDimsCache &dims) : m_dims(dims) {}

    bool isOpen() const { return m_isOpen; }
    void open(milliseconds time);               // again: from now on
    void close();

signals:
    void changed();

private:
    void set(bool isOpen);

    MediaDimsCache &m_dims;
    bool m_isOpen = false;
    Timer m_closing;
};
