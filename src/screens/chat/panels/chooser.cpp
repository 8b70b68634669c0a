/*
 * Keeps whether a chooser is hidden, floating or docked. Pointer reports go through follow, which
 * cancels any pending close and starts a new one only when a floating panel has lost the pointer.
 */
#include "chooser.h"

using namespace std::chrono_literals;

static constexpr qreal gap = 8;                             // to the button, and to the window's edges

// The pointer may be on the panel before it has left the button.
void Chooser::setOnButton(bool isPointerOn)
{
    m_isOnButton = isPointerOn;
    if (isPointerOn && m_place == Nowhere)
        setPlace(Floating);
    follow(200ms);
}

void Chooser::setOnPanel(bool isPointerOn)
{
    m_isOnPanel = isPointerOn;
    follow(300ms);
}

void Chooser::follow(milliseconds patience)
{
    m_closing.stop();
    if (m_place != Floating || m_isOnButton || m_isOnPanel)
        return;
    // While something it opened holds the panel, the wait starts over instead of closing it.
    m_closing.start(patience, [this, patience] {
        if (isHeld())
            follow(patience);
        else
            close();
    });
}

void Chooser::toggle()
{
    setPlace(isDocked() ? Nowhere : Docked);
    // Only docking is announced; closing isn't, so the two choosers can't close each other in
    // turn.
    if (isDocked())
        emit docked();
}

void Chooser::setPlace(Place place)
{
    m_closing.stop();
    m_isOnPanel = false;                                    // it is gone
    if (std::exchange(m_place, place) != place)
        emit changed();
}

QRectF Chooser::floatingRect(const QRectF &button, const QSizeF &window) const
{
    // A window 800 high gives 520. One of 400 would give 260, so the emoji's least height of 300
    // applies.
    const qreal height = std::clamp(0.65 * window.height(), m_leastHeight, 600.0);
    const auto within = [](qreal place, qreal room) { return std::max(gap, std::min(place, room - gap)); };
    return {within(button.right() - m_width, window.width() - m_width), within(button.top() - height - gap, window.height() - height),
            m_width, height};
}

Choosers::Choosers(const std::function<bool()> &isHeld)
{
    m_emoji.isHeld = m_stickers.isHeld = isHeld;
    connect(&m_emoji, &Chooser::docked, &m_stickers, &Chooser::close);
    connect(&m_stickers, &Chooser::docked, &m_emoji, &Chooser::close);
}
