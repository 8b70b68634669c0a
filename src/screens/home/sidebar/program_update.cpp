/*
 * Looks for a newer version and, once asked, fetches it and quits the program for it. check()
 * fills m_update, which run() needs, so start() does nothing before a check has found something.
 * Both are coroutines that hold a Turn of m_life and test it after each wait before they touch
 * members.
 */
#include "program_update.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "utils/background.h"
#include "utils/clock.h"
#include "widgets/toast/app_toast.h"

#include <QCoreApplication>

using namespace std::chrono_literals;

ProgramUpdate::ProgramUpdate(SessionProviders &providers, AppToast &toast, const Texts &texts)
    : m_providers(providers), m_toast(toast), m_texts(texts)
{
    connect(&providers.chat, &ChatProvider::changed, this, [this] {
        if (m_isServerUnavailable && hasChats()) {          // it must have been there
            m_isServerUnavailable = false;
            emit changed();
        }
    });
}

bool ProgramUpdate::hasChats() const
{
    return !m_providers.chat.list().table().rows().isEmpty();
}

void ProgramUpdate::look()
{
    // Set before the answer, so a failed look counts too and lookAgain() waits its hour; without
    // any first look it does nothing.
    m_lastCheck = Clock::current().elapsed();
    inBackground(check());
}

void ProgramUpdate::lookAgain()
{
    if (m_lastCheck && Clock::current().elapsed() - *m_lastCheck > 1h)
        look();
}

QCoro::Task<> ProgramUpdate::check()
{
    const Turn life = m_life.current();
    bool hasFailed = false;
    try {
        const std::optional<UpdateInfo> update = co_await m_providers.updates.checkForUpdate();
        if (!life.isCurrent())
            co_return;
        if (update)                             // an earlier one stays
            m_update = update;
    } catch (const std::exception &error) {
        qInfo("[UpdateService] check failed: %s", error.what());
        hasFailed = true;
    }
    if (!life.isCurrent())
        co_return;
    // A failure with chats on hand leaves the flag as it was: it is raised only while there are
    // none.
    if (!hasFailed)
        m_isServerUnavailable = false;
    else if (!hasChats())
        m_isServerUnavailable = true;
    emit changed();
}

void ProgramUpdate::start()
{
    if (m_update && !m_isFetching)
        inBackground(run());
}

void ProgramUpdate::cancel()
{
    m_stop.request_stop();
}

QCoro::Task<> ProgramUpdate::run()
{
    const Turn life = m_life.current();
    // A stop_source once stopped stays so; without a new one, a start after cancel() would carry a
    // token already stopped.
    m_stop = {};
    m_isFetching = true;
    m_progress = 0;
    emit changed();
    const auto progress = [this, life](double fraction) {
        if (!life.isCurrent())
            return;
        m_progress = fraction;
        emit changed();
    };
    const bool isStarted = co_await m_providers.updates.performUpdate(*m_update, progress, m_stop.get_token());
    if (isStarted)
        QCoreApplication::quit();
    if (!life.isCurrent())
        co_return;
    // A cancelled run isn't a failure, so no toast follows.
    const bool hasFailed = !isStarted && !m_stop.stop_requested();
    m_isFetching = false;
    emit changed();
    if (hasFailed)
        m_toast.tell(m_texts.get<"couldNotUpdate">(), true);
}
