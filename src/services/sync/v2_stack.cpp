/*
 * Creates the repositories of event sync as one set and replaces the whole set when the account's
 * database changes. `init` and `rebind` share `bind`, which makes the set and then registers the
 * device in it. A counter of bindings lets a registration that is still waiting notice that its
 * set is gone.
 */
#include "v2_stack.h"

#include "database/database_service.h"
#include "services/transport/device_identity.h"
#include "utils/debug_log_service.h"

using namespace Qt::Literals::StringLiterals;

V2Stack::V2Stack(DatabaseService &database, DeviceIdentity &device) : m_database(database), m_device(device) {}

V2Stack::~V2Stack() = default;

QCoro::Task<> V2Stack::init()
{
    if (m_isReady)
        co_return;
    if (!m_database.isReady())
        throw std::logic_error("V2Stack.init called before DatabaseService.init — wrong boot order");
    co_await bind();
    // Set after binding and before `onReady`, because the callback's users reach for the stores,
    // and those accessors throw until this is true.
    m_isReady = true;
    if (onReady)
        onReady();
}

QCoro::Task<> V2Stack::rebind()
{
    // Before `init` there is nothing to replace; `init` binds to whichever database is active by
    // then.
    if (m_isReady)
        co_await bind();
}

AccountDatabase &V2Stack::database() const
{
    return m_database.database();
}

Turn V2Stack::account() const
{
    return m_database.epoch();
}

QCoro::Task<> V2Stack::bind()
{
    m_bindings.next();
    // The message streams are ended while their repository still exists; the next step destroys
    // it.
    if (m_stores)
        m_stores->messages.disposeAll();
    m_stores = std::make_unique<Stores>(m_database.database());
    co_await registerDevice();
}

QCoro::Task<> V2Stack::registerDevice()
{
    const Turn binding = m_bindings.current();
    try {
        const QString deviceId = co_await m_device.get();
        // Without this check a registration that waited through a rebind would go on in the new
        // stores, next to the one that belongs there.
        if (!binding.isCurrent())
            co_return;
        const auto state = co_await m_stores->deviceState.ensureAndGet(deviceId);
        DebugLogService::v2(u"stack bind: device_id=%1, lastEventId=%2"_s.arg(state.deviceId).arg(state.lastEventId));
    } catch (const std::exception &error) {
        // The failure stays here, so `init` and `rebind` still complete and the stack can become
        // ready without a registered device.
        DebugLogService::v2("stack bind: ensureAndGet failed: "_L1 + QString::fromUtf8(error.what()), true);
    }
}

ChatEventsRepository &V2Stack::chatEvents() const
{
    if (!m_isReady)
        throw std::logic_error("V2Stack not initialized — call await V2Stack.instance.init() first");
    return m_stores->chatEvents;
}

V2Stack::Stores &V2Stack::stores() const
{
    if (!m_isReady)
        throw std::logic_error("V2Stack not initialized");
    return *m_stores;
}
