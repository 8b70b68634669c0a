/*
 * Logs chat lines and refusals, and turns a request into a yes or no; a change of account gives no
 * without a log line.
 */
#include "accepted_request.h"

#include "utils/debug_log_service.h"

using namespace Qt::Literals::StringLiterals;

void logChat(const QString &line, bool isError)
{
    DebugLogService::instance().log(LogCategory::chat, "[ChatProvider] "_L1 + line, isError);
}

void logRefusal(const char *action, const std::exception &error)
{
    logChat(QLatin1String(action) + " error: "_L1 + QString::fromUtf8(error.what()), true);
}

QCoro::Task<bool> isAccepted(const ChatSession &session, const char *action, QCoro::Task<> request)
{
    // Taken before the wait, so a change of account meanwhile turns success into false.
    const Turn turn = session.generation.current();
    try {
        co_await request;
        co_return turn.isCurrent();
    } catch (const std::exception &error) {
        logRefusal(action, error);
    }
    co_return false;
}
