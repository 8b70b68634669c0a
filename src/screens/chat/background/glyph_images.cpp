#include "glyph_images.h"

void GlyphImages::request(const glyph_pattern::Look &look)
{
    m_requested = look;
    if (!m_isDrawing)
        draw();
}

// While a window is being resized only the size at hand is drawn, not every one in between.
QCoro::Task<> GlyphImages::draw()
{
    m_isDrawing = true;
    while (m_drawn != m_requested) {
        const glyph_pattern::Look look = m_requested;
        const auto job = [look] { return glyph_pattern::draw(look); };
        const QImage image = co_await m_painter.run(job);
        m_image = image;
        m_drawn = look;
        emit changed();
    }
    m_isDrawing = false;
}
