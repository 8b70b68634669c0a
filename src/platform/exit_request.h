#pragma once

#include <QSocketNotifier>

#include <functional>
#include <memory>

// The user or the system wants the program to end, by its quit event or by a signal, as when the session closes.
// One at a time can listen.
class ExitRequest : public QObject
{
public:
    explicit ExitRequest(std::function<void()> onRequest);      // called once: the next signal ends the process
    ~ExitRequest() override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void request();

    std::function<void()> m_onRequest;
    std::unique_ptr<QSocketNotifier> m_notifier;
};
