/*
 * Loads the account's device sessions and ends one or all of the others. classBegin() makes the
 * service and starts the first load; fetch() and end() then run as background coroutines that
 * change m_sessions, and refresh() turns that list into the two row models. Each load takes a turn
 * from m_loads, so an answer overtaken by a newer load, or by an ended session, is dropped.
 */
#include "signed_in_devices.h"

#include "errand.h"
#include "providers/chat/chat_engine.h"
#include "providers/session_providers.h"
#include "services/account/qr_login_service.h"
#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

void SignedInDevices::classBegin()
{
    SessionProviders &all = *engineObject<SessionProviders>(qmlEngine(this));
    m_service = std::make_shared<QrLoginService>(all.api, all.engine.device);
    load();
}

void SignedInDevices::load()
{
    inBackground(fetch());
}

QCoro::Task<> SignedInDevices::fetch()
{
    const Turn load = m_loads.next();
    QList<DeviceSession> sessions;
    std::optional<QString> error;
    bool isUnoffered = false;
    try {
        sessions = co_await m_service->sessions();
    } catch (const ApiException &refusal) {
        // A 404 counts as an answer, not an error: the list becomes empty and isUnoffered is set.
        isUnoffered = refusal.status == 404;
        if (!isUnoffered)
            error = refusal.message;
    } catch (const std::exception &failure) {
        qWarning("[Devices] not loaded: %s", failure.what());
        // An empty text stands for a failure with no message of its own; the general text replaces
        // it below.
        error = QString();
    }
    if (!load.isCurrent())
        co_return;
    if (error) {
        m_error = error->isEmpty() ? fixedText<"devicesNotLoaded">() : *error;
    } else {
        // Only a success replaces the sessions, so after a failed reload the earlier rows stay.
        m_error.clear();
        m_sessions = sessions;
        m_isUnoffered = isUnoffered;
    }
    refresh();
}

void SignedInDevices::terminate(qint64 sessionId)
{
    const auto isEnded = [sessionId](const DeviceSession &session) { return session.id == sessionId; };
    inBackground(end(m_service->terminate(sessionId), isEnded, fixedText<"sessionIsEnded">()));
}

void SignedInDevices::terminateOthers()
{
    const auto isEnded = [](const DeviceSession &session) { return !session.isCurrent; };
    inBackground(end(m_service->terminateOthers(), isEnded, fixedText<"otherSessionsAreEnded">()));
}

QCoro::Task<> SignedInDevices::end(QCoro::Task<> request, std::function<bool(const DeviceSession &)> isEnded, QString success)
{
    // Made before the wait: the outcome is told even if the page has gone meanwhile, while members
    // are touched only after the check.
    const Errand errand(qmlEngine(this));
    const Turn page = m_life.current();
    try {
        co_await request;
    } catch (const std::exception &failure) {
        qWarning("[Devices] not ended: %s", failure.what());
        errand.complain(fixedText<"sessionNotEnded">());
        co_return;
    }
    errand.say(success);
    if (!page.isCurrent())
        co_return;
    m_loads.next();                         // a list on its way may still have them
    m_sessions->removeIf(isEnded);
    refresh();
}

void SignedInDevices::refresh()
{
    const QDateTime now = Clock::current().now();
    QList<DeviceLook> current, others;
    for (const DeviceSession &session : m_sessions.value_or(QList<DeviceSession>()))
        (session.isCurrent ? current : others).append(DeviceLook::of(session, now));
    m_current.show(current);
    m_others.show(others);
    emit changed();
}
