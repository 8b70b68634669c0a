#include "root_controller.h"

#include "platform/app_badge.h"
#include "providers/account/account_switcher.h"
#include "providers/account/account_unread_watcher.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "providers/account/security_provider.h"
#include "providers/calls/call_provider.h"
#include "providers/calls/call_settings_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/emoji/sticker_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "providers/transport/network_proxy_provider.h"
#include "services/chat/chat_service.h"
#include "services/shell/notification_service.h"
#include "services/shell/push_registration.h"
#include "services/shell/tray_service.h"
#include "services/shell/window_title_service.h"
#include "services/sync/event_sync.h"
#include "services/transport/api_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/step_runner.h"

#include <QGuiApplication>

namespace {

constexpr milliseconds resumeDelay{250};            // whoever only passes by wants nothing refreshed
constexpr milliseconds longestGoodbye{900};
constexpr milliseconds confirmDelay{10'000};        // a push service may have lost the first word

QCoro::Task<> checkConnection(NetworkProxyProvider &network)
{
    network.onResumed();
    co_await network.checkAndSwitch();
}

} // namespace

RootController::RootController(SessionProviders &providers, TrayService &tray, WindowTitleService &title, AppBadge &badge)
    : m_providers(providers), m_tray(tray), m_title(title), m_badge(badge)
{
    connect(&m_providers.api, &ApiService::sessionEnded, this, &RootController::endExpiredSession);
    connect(&m_tray, &TrayService::lockWanted, this, [this] { m_providers.security.lock(); });
    connect(&m_providers.security, &SecurityProvider::changed, this,
            [this] { m_tray.setPinEnabled(m_providers.security.pinEnabled()); });
    connect(&m_providers.auth, &AuthProvider::changed, this, &RootController::followSession);
    connect(&m_providers.socket, &WebSocketService::resubscribed, this, [this] {        // no event tells of these
        inBackground(m_providers.calls.settings.loadSettings());
        inBackground(m_providers.auth.refreshUserIfStale());
    });
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state == Qt::ApplicationActive)
            onResumed();
    });
}

void RootController::followSession()
{
    const AuthProvider &auth = m_providers.auth;
    if (auth.inAccountTransition()) {
        m_sessionCounter = -1;
        return;
    }
    if (auth.state() != AuthState::authenticated) {
        m_sessionCounter = -1;
        m_title.reset();
        return;
    }
    m_title.setMyName(auth.user()->name);
    if (std::exchange(m_sessionCounter, auth.loginCounter()) != auth.loginCounter())
        beginSession();
    inBackground(m_providers.stickers.loadMyPacks());
}

void RootController::beginSession()
{
    m_providers.network.init();
    inBackground(m_providers.security.init());
    inBackground(m_providers.calls.settings.loadSettings());
    inBackground(m_providers.chatSettings.syncNotifyStoriesFromServer());
    if (std::exchange(m_isWired, true))
        return;
    connect(&m_providers.chat, &ChatProvider::changed, this, &RootController::updateBadge);
    const auto followSetting = [this] {
        m_tray.setVisible(m_providers.chatSettings.showInMenuBar());
        tellTray();
    };
    connect(&m_providers.chatSettings, &ChatSettingsProvider::changed, this, followSetting);
    followSetting();
    inBackground(startNotifications());
}

QCoro::Task<> RootController::startNotifications()
{
    const Turn life = m_life.current();
    co_await m_providers.notifications.init();
    if (!life.isCurrent())
        co_return;
    co_await m_providers.pushRegistration.registerToken();
    if (life.isCurrent())
        m_confirming.start(confirmDelay, [this] { inBackground(m_providers.pushRegistration.ensureTokenRegistered()); });
}

void RootController::showTray()
{
    m_tray.setVisible(m_providers.chatSettings.showInMenuBar());        // nobody may be signed in yet
    m_tray.init();
    tellTray();
}

// It knows no count that came while it wasn't there.
void RootController::tellTray()
{
    m_tray.updateUnreadBadge(std::max(m_lastBadge, 0));
}

void RootController::updateBadge()
{
    const int count = m_providers.chat.list().badgeUnreadCount();
    if (std::exchange(m_lastBadge, count) == count)
        return;
    qInfo("🔔 Badge update: count=%d", count);
    m_badge.setCount(count);
    m_tray.updateUnreadBadge(count);
}

void RootController::comeForward()
{
    inBackground(m_providers.notifications.cancelSessionEnded());       // the window says it
    inBackground(m_providers.unread.refresh());
    ensureSocket();
}

void RootController::ensureSocket()
{
    WebSocketService &socket = m_providers.socket;
    if (m_sessionCounter < 0 || (socket.isConnected() && !socket.isStale()))
        return;
    qInfo("🔔 Desktop wake/focus: WS not live → forceReconnect");
    socket.forceReconnect();
}

void RootController::onResumed()
{
    if (m_sessionCounter < 0)
        return;
    comeForward();
    inBackground(m_providers.auth.refreshUserIfStale());
    inBackground(m_providers.stickers.loadMyPacks());       // another device may have changed them
    inBackground(checkConnection(m_providers.network));
    inBackground(unlockWithBiometrics());
    m_resume.start(resumeDelay, [this] {
        if (m_sessionCounter < 0 || QGuiApplication::applicationState() != Qt::ApplicationActive)
            return;
        m_lastBadge = -1;
        updateBadge();
        inBackground(m_providers.pushRegistration.ensureTokenRegistered());
        inBackground(m_providers.notifications.refreshPermissionStatus());
        inBackground(m_providers.chat.onAppResumed());
        inBackground(m_providers.stories.feed.refresh());
    });
}

QCoro::Task<> RootController::unlockWithBiometrics()
{
    SecurityProvider &security = m_providers.security;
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
    const auto disconnected = inBackground(m_providers.socket.disconnect());
    co_await disconnected;
    if (!life.isCurrent())
        co_return;
    LogoutService &logout = m_providers.logout;
    const bool isOwnWish = logout.isRunning() || logout.isDeleting() || m_providers.switcher.isSwitching();
    const bool isOnlyOne = m_providers.accounts.others().isEmpty();
    const auto account = m_providers.accounts.active();
    const auto ended = inBackground(logout.endExpiredSession());        // the user is out by now
    if (!isOwnWish) {
        if (isOnlyOne)
            m_providers.auth.noteExpiry();
        emit sessionExpired(account && !isOnlyOne ? account->name : QString());
    }
    co_await ended;
    if (life.isCurrent() && !isOwnWish && m_providers.auth.state() == AuthState::authenticated)
        emit otherAccountShown();
}

QCoro::Task<> RootController::sayGoodbye()
{
    qInfo("👋 presence: graceful bye (quit)");
    std::vector<Step> goodbyes{{"farewell", [this] { return m_providers.auth.farewell(); }, longestGoodbye}};
    if (m_sessionCounter >= 0) {
        goodbyes.emplace_back("call", [this] { return m_providers.calls.current.leaveCall(); }, longestGoodbye);
        goodbyes.emplace_back("unfocus", [this] { return m_providers.chatService.unfocus(m_providers.socket.socketId()); }, longestGoodbye);
        goodbyes.emplace_back("session", [this] { return m_providers.engine.sync.sessions.disconnect(); }, longestGoodbye);
        goodbyes.emplace_back("offline", [this] { return m_providers.api.notifyOffline(); }, longestGoodbye);
    }
    const auto log = [](const QString &step, const QString &error) { DebugLogService::general(step + QStringLiteral(" not said: ") + error); };
    return StepRunner(log).runTogether(std::move(goodbyes));
}
