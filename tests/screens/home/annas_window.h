#pragma once

#include "home_window.h"

// For tests of the signed-in screen: a service that knows Anna and Boris, and Anna's window, which the test makes.
class AnnasWindow
{
protected:
    void begin()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(QStringLiteral("Анна"));
        m_boris = m_service->addUser(QStringLiteral("Борис"));
    }
    void end()
    {
        m_home.reset();
        m_service.reset();
    }
    void open(standin::Id chat, const WindowLook &look = {})        // which is to be seen
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, look);
        m_home->openChat(chat);
    }
    WindowDriver &driver() { return m_home->driver(); }
    QString toast() { return m_home->stage.toast(); }

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0;
    std::unique_ptr<HomeWindow> m_home;
};
