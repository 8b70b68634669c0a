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

ExitRequest::ExitRequest(std::function<void()> onRequest, int longestSilence)
    : m_onRequest(std::move(onRequest)), m_longestSilence(longestSilence)
{
    QCoreApplication::instance()->installEventFilter(this);
    if (pipe2(ends, O_CLOEXEC) != 0)
        return;
    m_signals = std::jthread([this](std::stop_token stop) { awaitSignals(stop); });
    struct sigaction action = {};
    action.sa_handler = onSignal;
    action.sa_flags = SA_RESTART;
    for (const int signal : {SIGHUP, SIGINT, SIGTERM, SIGALRM})
        sigaction(signal, &action, nullptr);
}

ExitRequest::~ExitRequest()
{
    alarm(0);
    for (const int signal : {SIGHUP, SIGINT, SIGTERM, SIGALRM})
        std::signal(signal, SIG_DFL);
    m_signals.request_stop();
    close(ends[1]);
    m_heard.release();
    if (m_signals.joinable())
        m_signals.join();
    close(ends[0]);
}

// A closing terminal sends two at once: none may cut off what is still being written. But a program whose thread doesn't hear them
// would never end.
void ExitRequest::awaitSignals(std::stop_token stop)
{
    constexpr int patience = 2500;
    for (char byte; TEMP_FAILURE_RETRY(read(ends[0], &byte, 1)) > 0 && !stop.stop_requested();) {
        const auto hear = [this] {
            m_heard.release();
            request();
        };
        QMetaObject::invokeMethod(this, hear, Qt::QueuedConnection);
        if (!m_heard.tryAcquire(1, patience))
            _exit(EXIT_FAILURE);                            // once all is written
    }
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
    const auto onRequest = std::exchange(m_onRequest, {});
    if (!onRequest)
        return;
    const auto beat = [this] { alarm(m_longestSilence); };      // sends a signal unless it is called again until then
    beat();
    m_pulse.startRepeating(std::chrono::seconds(1), beat);
    onRequest();
}
