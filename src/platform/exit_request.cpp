#include "exit_request.h"

#include <QCoreApplication>
#include <QEvent>

#include <csignal>
#include <fcntl.h>
#include <unistd.h>

namespace {

int ends[2] = {-1, -1};      // a signal's handler may do little more than write into a pipe

void onSignal(int)
{
    const char byte = 0;
    [[maybe_unused]] const auto written = write(ends[1], &byte, 1);
}

} // namespace

ExitRequest::ExitRequest(std::function<void()> onRequest) : m_onRequest(std::move(onRequest))
{
    QCoreApplication::instance()->installEventFilter(this);
    if (pipe2(ends, O_CLOEXEC) != 0)
        return;
    m_notifier = std::make_unique<QSocketNotifier>(ends[0], QSocketNotifier::Read);
    QObject::connect(m_notifier.get(), &QSocketNotifier::activated, [this] {
        m_notifier->setEnabled(false);
        request();
    });
    struct sigaction action = {};
    action.sa_handler = onSignal;
    action.sa_flags = SA_RESTART | SA_RESETHAND;
    for (const int signal : {SIGHUP, SIGINT, SIGTERM})
        sigaction(signal, &action, nullptr);
}

ExitRequest::~ExitRequest()
{
    for (const int signal : {SIGHUP, SIGINT, SIGTERM})
        std::signal(signal, SIG_DFL);
    m_notifier.reset();
    for (const int end : ends)
        close(end);
}

// Qt itself would only ask the windows to close, and closing hides them.
bool ExitRequest::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::Quit || watched != QCoreApplication::instance())
        return false;
    request();
    return true;
}

void ExitRequest::request()
{
    if (const auto onRequest = std::exchange(m_onRequest, {}))
        onRequest();
}
