#include "startup_check.h"

#include "providers/account/auth_provider.h"
#include "providers/session_providers.h"
#include "providers/transport/network_proxy_provider.h"
#include "utils/background.h"
#include "utils/waiting.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono_literals;

namespace {

constexpr milliseconds connectivityLimit = 4s;
constexpr milliseconds onlineLimit = 5s;
constexpr milliseconds offlineLimit = 2s;

QCoro::Task<bool> isReachable(NetworkProxyProvider &network)
{
    const QPointer<NetworkProxyProvider> present = &network;            // the program may end meanwhile
    try {
        co_await withLimit(network.ensureConnectivity(), connectivityLimit);
    } catch (const std::exception &failure) {
        DebugLogService::general(QStringLiteral("connectivity at start: ") + failure.what());
        co_return false;
    }
    co_return present && !present->hasFailed();
}

// Answers whether the check came to its end.
QCoro::Task<bool> check(AuthProvider &auth, bool offline, milliseconds limit)
{
    try {
        co_await withLimit(auth.checkAuth(offline), limit);
    } catch (const TimeLimitExceeded &) {
        co_return false;
    } catch (const std::exception &failure) {
        qWarning("Splash: checkAuth error: %s", failure.what());
    }
    co_return true;
}

} // namespace

void StartupCheck::begin()
{
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    run(providers.auth, providers.network);
}

QCoro::Task<> StartupCheck::run(AuthProvider &auth, NetworkProxyProvider &network)
{
    const Turn screen = m_life.current();
    co_await auth.checkAuth(true);
    if (auth.state() == AuthState::authenticated) {
        isReachable(network);               // nobody waits for it
        co_return;
    }
    if (!screen.isCurrent())
        co_return;
    const bool isOnline = co_await isReachable(network);
    if (!screen.isCurrent())
        co_return;
    const bool isChecked = co_await check(auth, !isOnline, onlineLimit);
    if (!isChecked && screen.isCurrent())
        co_await check(auth, true, offlineLimit);
}
