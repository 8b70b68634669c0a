#pragma once

#include "utils/timer.h"

#include <QObject>
#include <QSemaphore>

#include <functional>
#include <thread>

// The user or the system wants the program to end, by its quit event or by a signal, as when the session closes.
// Where the program's thread doesn't hear a signal, or is silent for 30 seconds after a request, the process ends all the same,
// once all is written (see Writing).
// One at a time can listen.
class ExitRequest : public QObject
{
public:
    explicit ExitRequest(std::function<void()> onRequest, int longestSilence = 30);      // called once
    ~ExitRequest() override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void request();
    void awaitSignals(std::stop_token stop);

    std::function<void()> m_onRequest;
    const int m_longestSilence;
    Timer m_pulse;                          // since the request
    QSemaphore m_heard;
    std::jthread m_signals;
};
