#pragma once

#include "platform/machine.h"
#include "providers/chat/chat_engine.h"
#include "providers/session_providers.h"
#include "call_notice.h"
#include "chat_pushes.h"
#include "held_input.h"
#include "notification_taps.h"
#include "outside_requests.h"
#include "root_controller.h"
#include "screen_objects.h"
#include "story_pushes.h"
#include "services/account/account_registry.h"
#include "services/media/app_cache_manager.h"
#include "services/media/desktop_media_tools.h"
#include "services/shell/desktop_presence_service.h"
#include "services/shell/tray_service.h"
#include "services/shell/window_title_service.h"
#include "utils/file_logger.h"
#include "utils/timer.h"
#include "utils/turns.h"
#include "widgets/engine/look.h"
#include "window_controller.h"

#include <QQmlApplicationEngine>
#include <QQuickWindow>

#include <deque>

class PatientSecureStore;

// The whole program: every object, in the order in which they build on each other. A process may hold several,
// each with a home of its own. Needs the application object.
class Program
{
public:
    explicit Program(Machine machine);
    ~Program();

    void openWindow();                          // once
    void showWindow();                          // wherever it is: the user has clicked for it
    void open(const OpenRequest &request);      // and shows the window
    void writeTimesAnew() { emit m_look.texts.changed(); }
    QQuickWindow &window() const { return *m_window; }
    QQmlEngine &qml() { return m_qml; }
    QCoro::Task<> quit();                       // once all is written, however slow the disk is
    std::function<void()> onQuit = [] {};       // as it begins

private:
    void connectParts();
    void connectNotifications();
    QCoro::Task<> begin();
    QCoro::Task<> start();
    QCoro::Task<> keepSecrets();

    // The machine and what is kept on it
    Machine m_machine;
    FileLogger m_log;
    Preferences m_preferences;
    PatientSecureStore &m_secrets;              // the machine's
    AccountRegistry m_accounts;
    AppCacheManager m_media;
    DesktopMediaTools m_mediaTools;

    // The look, and the state that it shows
    Look m_look;
    ChatEngine m_engine;
    SessionProviders m_providers;

    // The desktop around the window
    TrayService m_tray;                         // comes after the first frame
    Timer m_trayLimit;
    DesktopPresenceService m_presence;
    WindowTitleService m_title;

    // The screens
    RootController m_root;
    ChatPushes m_pushes;
    StoryPushes m_storyPushes;
    ScreenObjects m_screens;
    NotificationTaps m_taps;
    OutsideRequests m_requests;
    QQmlApplicationEngine m_qml;                // goes before all that its screens read
    std::deque<QQmlComponent> m_ahead;          // the screens that most starts lead through
    QQuickWindow *m_window = nullptr;
    std::unique_ptr<DesktopWindow> m_desktopWindow;
    std::unique_ptr<WindowController> m_windowController;
    std::unique_ptr<CallNotice> m_callNotice;
    std::unique_ptr<HeldInput> m_heldInput;
    bool m_isEnding = false;
    Turns m_life;
};
