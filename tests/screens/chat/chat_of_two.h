#pragma once

#include "screens/home/annas_window.h"

// Anna and Boris have a chat of their own.
class ChatOfTwo : protected AnnasWindow
{
protected:
    void begin()
    {
        AnnasWindow::begin();
        m_chat = m_service->personalChat(m_anna, m_boris);
    }

    standin::Id m_chat = 0;
};
