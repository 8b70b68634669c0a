#include "glide_window.h"

void GlideWindow::open(milliseconds time)
{
    set(true);
    m_closing.start(time, [this] { set(false); });
}

void GlideWindow::close()
{
    m_closing.stop();
    set(false);
}

void GlideWindow::set(bool isOpen)
{
    m_dims.holdLayout = isOpen;
    if (std::exchange(m_isOpen, isOpen) != isOpen)
        emit changed();
}
