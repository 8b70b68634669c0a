#include "activation.h"

#include "qt/platform_plugin.h"
#include "utils/single_flight.h"

#include <QGuiApplication>
#include <QWindow>

using namespace std::chrono_literals;

namespace {

constexpr milliseconds longestAnswer = 500ms;

QCoro::Task<QString> ask(QWindow &window)
{
    Deferred<QString> token;
    platform_plugin::requestActivationToken(window, [token](const QString &given) mutable { token.resolve(given); });
    const auto limit = Clock::current().callAfter(longestAnswer, [token]() mutable { token.resolve(); });
    const QString answer = co_await token;
    Clock::current().cancel(limit);
    co_return answer;
}

} // namespace

// A new token may end the one before it, and the answers don't say which question they belong to: who asks meanwhile shares one.
QCoro::Task<QString> activationToken()
{
    static SingleFlight<QString> question;
    QWindow *window = QGuiApplication::focusWindow();           // there the user has clicked
    if (!window)
        co_return QString();
    co_return co_await question.run([window] { return ask(*window); });
}
