#pragma once

#include "apart/picture_passage.h"
#include "screen_colours.h"

#include <mpv/render.h>

#include <cstdint>
#include <optional>

// Draws a film's pictures into memory that the program shows, in the size in which they are seen.
class Canvas
{
public:
    explicit Canvas(mpv_handle *engine, void (*wake)(void *), void *player);

    void drawInto(int memory, std::uint32_t width, std::uint32_t height);       // without memory nobody sees them
    void setCurve(ScreenColours::Curve curve);
    bool hasNew() const { return mpv_render_context_update(m_context) & MPV_RENDER_UPDATE_FRAME; }
    bool draw();                                    // waits until the picture is due; whether the program is to be told

    void expectOther() { m_isExpecting = true; }    // the film goes on from another place
    bool hasMissed();                               // its first picture, which is there by now

private:
    bool hasBegun();

    mpv_render_context *m_context = nullptr;
    std::optional<PicturePassage> m_pictures;
    std::uint32_t m_width = 0, m_height = 0;
    bool m_hasBegun = false, m_isExpecting = true;
    std::optional<ScreenColours> m_colours;         // of a film that has others
};
