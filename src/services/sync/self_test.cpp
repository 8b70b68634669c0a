#include "self_test.h"

#include "utils/debug_log_service.h"

using namespace Qt::Literals::StringLiterals;

QCoro::Task<> SelfTest::run()
{
    if (m_isRunning) {
        log(": "_L1 + m_busy);
        co_return;
    }
    if (const QString reason = obstacle(); !reason.isNull()) {
        log(": "_L1 + reason, true);
        co_return;
    }
    m_isRunning = true;
    const Turn life = m_life.current();
    try {
        co_await runUnsafe();
    } catch (const std::exception &error) {
        if (life.isCurrent())
            log(": aborted: "_L1 + QString::fromUtf8(error.what()), true);
    }
    if (life.isCurrent())
        m_isRunning = false;
}

void SelfTest::log(const QString &text, bool isError) const
{
    DebugLogService::v2(m_name + text, isError);
}
