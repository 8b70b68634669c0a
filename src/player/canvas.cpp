#include "canvas.h"

#include "apart/film_messages.h"

#include <utility>

Canvas::Canvas(mpv_handle *engine, void (*wake)(void *), void *player)
{
    mpv_render_param parameters[] = {{MPV_RENDER_PARAM_API_TYPE, const_cast<char *>(MPV_RENDER_API_TYPE_SW)}, {}};
    mpv_render_context_create(&m_context, engine, parameters);
    mpv_render_context_set_update_callback(m_context, wake, player);
}

void Canvas::drawInto(int memory, std::uint32_t width, std::uint32_t height)
{
    m_pictures.reset();
    if (memory < 0)
        return;
    m_pictures.emplace(PicturePassage::Filling, SharedMemory::from(memory));
    m_pictures->closeHandle();
    m_width = width, m_height = height;
}

void Canvas::setCurve(ScreenColours::Curve curve)
{
    m_colours.reset();
    if (curve != ScreenColours::None)
        m_colours.emplace(curve);
}

// The engine knows a film's size before it has a picture, and would draw black for as long as it looks for the place to begin at.
bool Canvas::hasBegun()
{
    mpv_render_frame_info next{};
    mpv_render_context_get_info(m_context, {MPV_RENDER_PARAM_NEXT_FRAME_INFO, &next});
    if ((next.flags & MPV_RENDER_FRAME_INFO_PRESENT) && !(next.flags & MPV_RENDER_FRAME_INFO_REDRAW)) {
        m_hasBegun = true;
        m_isExpecting = false;
    }
    return m_hasBegun;
}

// The engine offers a picture for a fifth of a second. On a busy machine that may be too short, and a film that pauses has no next one.
bool Canvas::hasMissed()
{
    m_hasBegun = true;
    return std::exchange(m_isExpecting, false);
}

bool Canvas::draw()
{
    if (!hasBegun())
        return false;
    if (!m_pictures || !m_pictures->isValid()) {
        int isUnseen = 1;                           // the film goes on
        mpv_render_param parameters[] = {{MPV_RENDER_PARAM_SKIP_RENDERING, &isUnseen}, {}};
        mpv_render_context_render(m_context, parameters);
        return false;
    }
    int size[] = {int(m_width), int(m_height)};
    std::size_t row = film::rowSize(m_width);
    unsigned char *pixels = m_pictures->place();
    mpv_render_param parameters[] = {{MPV_RENDER_PARAM_SW_SIZE, size}, {MPV_RENDER_PARAM_SW_FORMAT, const_cast<char *>("rgb0")},
                                     {MPV_RENDER_PARAM_SW_STRIDE, &row},
                                     {MPV_RENDER_PARAM_SW_POINTER, pixels}, {}};
    if (mpv_render_context_render(m_context, parameters) < 0)
        return false;
    if (m_colours)
        m_colours->apply(pixels, row * m_height / 4);
    return m_pictures->give();
}
