#pragma once

#include "glyph_pattern.h"
#include "utils/worker.h"

#include <QtQml/qqmlregistration.h>

// The symbols behind open chats, drawn once for a window's size and theme. All chats share the picture.
class GlyphImages : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    const QImage &image() const { return m_image; }         // until a new one is ready, the last one
    void request(const glyph_pattern::Look &look);

signals:
    void changed();

private:
    QCoro::Task<> draw();

    glyph_pattern::Look m_requested;
    glyph_pattern::Look m_drawn;
    QImage m_image;
    bool m_isDrawing = false;
    Worker m_painter;
};
