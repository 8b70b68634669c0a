#pragma once

#include <QObject>
#include <QSemaphore>

#include <functional>
#include <thread>

// The user or the system wants the program to end, by its quit event or by a signal, as when the session closes.
// Where the program's thread doesn't hear a signal, the process ends all the same, once all is written (see Writing).
// One at a time can listen.
class ExitRequest : public QObject
{
public:
    explicit ExitRequest(std::function<void()> onRequest);      // called once
    ~ExitRequest() override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void request();
    void awaitSignals(std::stop_token stop);

    std::function<void()> m_onRequest;
    QSemaphore m_heard;
    std::jthread m_signals;
};
