#include "root_controller.h"

#include "platform/app_badge.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/transport/network_proxy_provider.h"
#include "services/shell/tray_service.h"
#include "services/shell/window_title_service.h"
#include "utils/background.h"

#include <QGuiApplication>

namespace {

constexpr milliseconds resumeDelay{250};            // whoever only passes by wants nothing refreshed
constexpr milliseconds longestGoodbye{900};

QCoro::Task<> checkConnection(NetworkProxyProvider &network)
{
    network.onResumed();
    co_await network.checkAndSwitch();
}

} // namespace

RootController::RootController(const Services &services) : m_services(services)
{
    m_services.engine.api.onAutoLogout = [this] { endExpiredSession(); };
    m_services.tray.onLock = [this] { m_services.security.lock(); };
    connect(&m_services.security, &SecurityProvider::changed, this,
            [this] { m_services.tray.setPinEnabled(m_services.security.pinEnabled()); });
    connect(&m_services.auth, &AuthProvider::changed, this, &RootController::followSession);
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state == Qt::ApplicationActive)
            onResumed();
    });
}

void RootController::followSession()
{
    const AuthProvider &auth = m_services.auth;
    if (auth.inAccountTransition())
        return;
    if (auth.state() != AuthState::authenticated) {
        m_sessionCounter = -1;
        m_services.title.reset();
        return;
    }
    m_services.title.setMyName(auth.user()->name);
    if (std::exchange(m_sessionCounter, auth.loginCounter()) != auth.loginCounter())
        beginSession();
}

void RootController::beginSession()
{
    m_services.network.init();
    inBackground(m_services.security.init());
    if (std::exchange(m_isWired, true))
        return;
    connect(&m_services.engine.chats, &ChatProvider::changed, this, &RootController::updateBadge);
    const auto followSetting = [this] { m_services.tray.setVisible(m_services.settings.showInMenuBar()); };
    connect(&m_services.settings, &ChatSettingsProvider::changed, this, followSetting);
    followSetting();
}

void RootController::updateBadge()
{
    const int count = m_services.engine.chats.list().badgeUnreadCount();
    if (std::exchange(m_lastBadge, count) == count)
        return;
    qInfo("🔔 Badge update: count=%d", count);
    m_services.badge.setCount(count);
    m_services.tray.updateUnreadBadge(count);
}

void RootController::ensureSocket()
{
    WebSocketService &socket = m_services.engine.socket;
    if (m_sessionCounter < 0 || (socket.isConnected() && !socket.isStale()))
        return;
    qInfo("🔔 Desktop wake/focus: WS not live → forceReconnect");
    socket.forceReconnect();
}

void RootController::onResumed()
{
    if (m_sessionCounter < 0)
        return;
    inBackground(m_services.auth.refreshUserIfStale());
    inBackground(checkConnection(m_services.network));
    ensureSocket();
    inBackground(unlockWithBiometrics());
    m_resume.start(resumeDelay, [this] {
        if (m_sessionCounter < 0 || QGuiApplication::applicationState() != Qt::ApplicationActive)
            return;
        m_lastBadge = -1;
        updateBadge();
        inBackground(m_services.engine.chats.onAppResumed());
    });
}

QCoro::Task<> RootController::unlockWithBiometrics()
{
    SecurityProvider &security = m_services.security;
    const bool canAsk = security.biometricsEnabled() && security.biometricsAvailable();
    if (!security.pinEnabled() || !security.isLocked() || !canAsk)
        co_return;
    const Turn life = m_life.current();
    const bool isAccepted = co_await security.authenticateWithBiometrics();
    if (life.isCurrent() && isAccepted)
        security.unlock();
}

QCoro::Task<> RootController::endExpiredSession()
{
    qInfo("[App] Auto-logout: 401 received, stopping services + forcing login");
    const Turn life = m_life.current();
    const auto disconnected = inBackground(m_services.engine.socket.disconnect());
    co_await disconnected;
    if (life.isCurrent())
        co_await m_services.logout.endExpiredSession();
}

QCoro::Task<> RootController::sayGoodbye()
{
    qInfo("👋 presence: graceful bye (quit)");
    if (m_sessionCounter < 0)
        co_return;
    const auto both = [](QCoro::Task<> first, QCoro::Task<> second) -> QCoro::Task<> {
        co_await first;
        co_await second;
    };
    auto goodbye = both(inBackground(m_services.engine.sync.sessions.disconnect()),
                        inBackground(m_services.engine.api.notifyOffline()));
    const auto inTime = inBackground(withLimit(std::move(goodbye), longestGoodbye));
    co_await inTime;
}
