#pragma once

#include "database/media_dims_cache.h"
#include "platform/machine.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/shell/cache_settings_provider.h"
#include "providers/transport/network_proxy_provider.h"
#include "root_controller.h"
#include "root_screen.h"
#include "screens/chat/conversation/conversation_services.h"
#include "screens/chat/text/link_opener.h"
#include "screens/home/home_services.h"
#include "services/media/app_cache_manager.h"
#include "services/media/desktop_media_tools.h"
#include "services/shell/desktop_presence_service.h"
#include "services/shell/tray_service.h"
#include "services/shell/window_title_service.h"
#include "services/transport/connectivity_probe.h"
#include "services/transport/media_cache_proxy.h"
#include "utils/file_logger.h"
#include "utils/turns.h"
#include "web_pages.h"
#include "widgets/engine/look.h"
#include "window_controller.h"

#include <QQmlApplicationEngine>
#include <QQuickWindow>

// The whole program: every object, in the order in which they build on each other. A process may hold several,
// each with a home of its own. Needs the application object.
class Program
{
public:
    explicit Program(Machine machine);
    ~Program();

    void openWindow();                          // once
    void showWindow();                          // wherever it is
    QQuickWindow &window() const { return *m_window; }
    QCoro::Task<> quit();

private:
    void connectParts();
    void serveScreens();
    QCoro::Task<> begin();
    QCoro::Task<> start();

    // The machine and what is kept on it
    Machine m_machine;
    FileLogger m_log;
    Preferences m_preferences;
    AccountRegistry m_accounts;
    MediaDimsCache m_mediaDims;
    AppCacheManager m_media;
    DesktopMediaTools m_mediaTools;

    // The account's state
    ChatEngine m_engine;
    MediaCacheProxy m_playback;
    CacheSettingsProvider m_cacheSettings;
    ConnectivityProbe m_probe;
    NetworkProxyProvider m_network;
    SecurityProvider m_security;
    AuthProvider m_auth;
    LogoutService m_logout;

    // The look, and the desktop around the window
    Look m_look;
    ChatSettingsProvider m_settings;
    TrayService m_tray;
    DesktopPresenceService m_presence;
    WindowTitleService m_title;

    // The screens
    RootController m_root;
    RootScreen m_screen;
    WebPages m_webPages;
    LinkOpener m_linkOpener;
    HomeServices m_home;
    ConversationServices m_conversations;
    QQmlApplicationEngine m_qml;                // goes before all that its screens read
    QQuickWindow *m_window = nullptr;
    std::unique_ptr<DesktopWindow> m_desktopWindow;
    std::unique_ptr<WindowController> m_windowController;
    Turns m_life;
};
