/*
 * Backs the developer switches with state kept in different places. The log button and frame
 * monitor flags are read from the preferences at the start and written back by toggle(); the
 * outbox and stream flags live in the chat session and are read from there each time. Log export
 * and the probes run as background coroutines.
 */
#include "diagnostic_tools.h"

#include "platform/preferences.h"
#include "providers/chat/chat_engine.h"
#include "providers/session_providers.h"
#include "services/sync/event_sync.h"
#include "utils/background.h"

using namespace Qt::StringLiterals;

namespace {
// The stored flags are found by these keys; under another key a flag would start as false.
const QString logButtonKey = u"debug_floating_button_visible_v2"_s;
const QString frameMonitorKey = u"perf_monitor_visible"_s;
// Indexed by a bool: false is 0, true is 1.
const QString names[] = {u"false"_s, u"true"_s};
}

DiagnosticTools::DiagnosticTools(SessionProviders &providers)
    : m_providers(providers), m_isLogButtonShown(providers.preferences.getBool(logButtonKey).value_or(false)),
      m_isFrameMonitorShown(providers.preferences.getBool(frameMonitorKey).value_or(false))
{
}

// The flag is one of the two members, passed by reference, and is changed before changed() makes
// QML read it again.
bool DiagnosticTools::toggle(bool &flag, const QString &key)
{
    flag = !flag;
    m_providers.preferences.setBool(key, flag);
    emit changed();
    return flag;
}

bool DiagnosticTools::toggleLogButton()
{
    return toggle(m_isLogButtonShown, logButtonKey);
}

bool DiagnosticTools::toggleFrameMonitor()
{
    return toggle(m_isFrameMonitorShown, frameMonitorKey);
}

int DiagnosticTools::logLength() const
{
    return DebugLogService::instance().count();
}

void DiagnosticTools::clearLog()
{
    DebugLogService::instance().clear();
}

void DiagnosticTools::exportLog()
{
    inBackground(writeLog());
}

QCoro::Task<> DiagnosticTools::writeLog()
{
    // Taken before the wait. The failure is logged in any case, but the signal is sent only if
    // this object is still there.
    const Turn life = m_life.current();
    try {
        co_await DebugLogService::instance().exportAndShare();
    } catch (const std::exception &failure) {
        DebugLogService::error(u"log export: "_s + failure.what());
        if (life.isCurrent())
            emit logNotExported();
    }
}

void DiagnosticTools::runEchoProbe()
{
    inBackground(m_providers.engine.sync.echoProbe.run());
}

void DiagnosticTools::runOutboxProbe()
{
    inBackground(m_providers.engine.sync.outboxProbe.run());
}

void DiagnosticTools::runMessagesProbe()
{
    inBackground(m_providers.engine.sync.messagesProbe.run());
}

bool DiagnosticTools::writesThroughOutbox() const
{
    return m_providers.chat.session().outboxWritesEnabled;
}

void DiagnosticTools::toggleOutbox()
{
    // The session's present value is turned round, so a change made elsewhere is respected.
    const bool isOn = !writesThroughOutbox();
    m_providers.chat.setOutboxWritesEnabled(isOn);
    DebugLogService::v2(u"sendMessage v2-outbox flag: "_s + names[isOn]);
    emit changed();
}

bool DiagnosticTools::readsFromStreams() const
{
    return m_providers.chat.session().repositoryReadsEnabled;
}

void DiagnosticTools::toggleStreams()
{
    const bool isOn = !readsFromStreams();
    m_providers.chat.setRepositoryReadsEnabled(isOn);
    DebugLogService::v2(u"database streams of messages: %1 (re-enter chat to apply)"_s.arg(names[isOn]));
    emit changed();
}
