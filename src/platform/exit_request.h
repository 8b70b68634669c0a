#pragma once

#include <QSocketNotifier>

#include <functional>
#include <memory>

// The system asks programs to end with a signal, as when the session closes. One at a time can listen.
class ExitRequest
{
public:
    explicit ExitRequest(std::function<void()> onRequest);      // called once: the next signal ends the process
    ~ExitRequest();

private:
    std::unique_ptr<QSocketNotifier> m_notifier;
};
