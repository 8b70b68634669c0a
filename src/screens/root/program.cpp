#include "program.h"

#include "platform/desktop_window.h"
#include "platform/keyring_secure_store.h"
#include "screens/media/media_image_provider.h"
#include "theme/motion.h"
#include "utils/background.h"

using namespace std::chrono_literals;

extern void qml_register_types_Kolta_Screens();
[[gnu::used]] static void (*const module)() = qml_register_types_Kolta_Screens;      // or the linker drops the module

Program::Program(Machine machine)
    : m_machine(std::move(machine)),
      m_preferences(m_machine.folders.support + "/preferences.json"),
      m_accounts(m_preferences),
      m_mediaDims(m_preferences),
      m_media(m_machine.folders),
      m_mediaTools(m_machine.folders),
      m_engine({*m_machine.secrets, m_preferences, m_accounts, *m_machine.addressBook, m_media, m_mediaTools,
                m_machine.folders}),
      m_playback(m_engine.api, m_media, m_machine.folders.cache + "/playback"),
      m_cacheSettings(m_preferences, m_media, m_engine.janitor),
      m_network(*m_machine.connectivity, m_engine.socket, m_probe, m_preferences, m_log),
      m_security(*m_machine.secrets, m_accounts, m_preferences, *m_machine.biometrics),
      m_auth({m_engine.api, m_engine.device, m_accounts, m_preferences, m_engine.database, m_mediaDims,
              m_engine.chatService, m_engine.socket, m_engine.contactEvents,
              {.forgetLostPin = [this] { return m_security.forgetLostPin(); }}}),
      m_logout({m_engine, m_auth, m_security, m_mediaDims, m_accounts, m_preferences}),
      m_look(m_preferences, *m_machine.appearance),
      m_settings(m_preferences, [this](bool isLite) { m_look.theme.setLite(isLite); }),
      m_tray(*m_machine.tray),
      m_presence([this](bool isVisible) { inBackground(m_engine.sync.sessions.updateVisibility(isVisible)); }),
      m_root({m_engine, m_auth, m_security, m_network, m_settings, m_logout, m_tray, m_title, *m_machine.badge}),
      m_screen(m_auth, m_security),
      m_webPages(*m_machine.opener),
      m_linkOpener(*m_machine.opener),
      m_home(m_engine, m_auth, m_security, m_settings, m_preferences, *m_machine.clipboard),
      m_conversations(m_home, m_media, m_mediaDims)
{
    connectParts();
    serveScreens();
}

Program::~Program() = default;

void Program::connectParts()
{
    m_engine.sync.sessions.isWindowVisible = [this] { return m_presence.isWindowVisible(); };
    m_tray.onQuit = [this] { quit(); };
    const auto followMotion = [this] { Motion::setStill(m_machine.appearance->prefersStillness()); };
    QObject::connect(m_machine.appearance.get(), &SystemAppearance::changed, m_machine.appearance.get(), followMotion);
    followMotion();
    if (auto *keyring = dynamic_cast<KeyringSecureStore *>(m_machine.secrets.get()))
        keyring->onMissingKeyring = [this] { m_look.toast.show(m_look.texts.noKeyring(), {.duration = 8s}); };

    QObject::connect(m_machine.connectivity.get(), &Connectivity::interrupted, &m_root, [this] {
        m_engine.leaveConnections();
        m_media.leaveConnections();
        m_playback.leaveConnections();
    });
    m_engine.socket.addResubscribed([this] { m_look.recentPictures.askAgain(); });

    m_engine.onDataSetAside = [this] { m_look.toast.show(m_look.texts.dataSetAside(), {.isError = true, .duration = 20s}); };

    ChatNeighbours &neighbours = m_engine.chats.neighbours();
    neighbours.setChatTitle = [this](const QString &title) { m_title.setActiveChatTitle(title); };
    neighbours.resetTitle = [this] { m_title.reset(); };
    m_network.onOfflineChanged = [this] { m_engine.chats.notify(); };
    neighbours.isOffline = [this] { return m_network.connectionStatus() == NetworkProxyProvider::offline; };
    const auto play = [this](const char *sound) {
        if (m_settings.soundEnabled())
            m_machine.sounds->play(sound);
    };
    neighbours.playMessageSound = [play] { play("msg"); };
    neighbours.playContactRequestSound = [play] { play("tuktuk"); };
}

void Program::serveScreens()
{
    m_look.serve(m_qml);
    setEngineObject(m_qml, *m_machine.clipboard);
    setEngineObject(m_qml, m_settings);
    setEngineObject(m_qml, m_auth);
    setEngineObject(m_qml, m_security);
    setEngineObject(m_qml, m_network);
    setEngineObject(m_qml, m_playback);
    setEngineObject(m_qml, m_screen);
    setEngineObject(m_qml, m_webPages);
    setEngineObject(m_qml, m_linkOpener);
    setEngineObject(m_qml, m_home);
    setEngineObject(m_qml, m_conversations);
    m_qml.addImageProvider("media", new MediaImageProvider(m_media));
}

// What screens rely on. The window opens meanwhile, as a keyring may ask the user for its password first.
QCoro::Task<> Program::start()
{
    const Turn life = m_life.current();
    m_accounts.load();
    co_await m_engine.device.getFor(m_accounts.scope());
    if (!life.isCurrent())
        co_return;
    co_await m_engine.start();
    if (!life.isCurrent())
        co_return;
    m_mediaDims.ensureLoaded();
    m_log.init(m_machine.folders.support);
    m_log.log("main() started");
    m_screen.setReady();
}

QCoro::Task<> Program::begin()
{
    try {
        co_await start();
    } catch (const std::exception &failure) {
        DebugLogService::error(QStringLiteral("start: ") + failure.what());
        m_look.toast.show(m_look.texts.dataUnreadable().arg(QString::fromUtf8(failure.what())),
                          {.isError = true, .duration = 24h});
    }
}

void Program::openWindow()
{
    begin();
    m_tray.init();
    m_qml.load(QUrl("qrc:/qt/qml/Kolta/Screens/RootWindow.qml"));
    m_window = qobject_cast<QQuickWindow *>(m_qml.rootObjects().value(0));
    if (!m_window)
        qFatal("the window can't be built");
    m_look.watch(*m_window);
    m_desktopWindow = std::make_unique<QtDesktopWindow>(*m_window);
    m_windowController = std::make_unique<WindowController>(*m_desktopWindow, m_tray, m_presence);
    QObject::connect(m_windowController.get(), &WindowController::attentionChanged, &m_engine.chats,
                     &ChatProvider::setAppFocused);
    QObject::connect(m_windowController.get(), &WindowController::focused, &m_root, &RootController::ensureSocket);
    QObject::connect(m_windowController.get(), &WindowController::shown, &m_root, [this] {
        inBackground(m_network.checkAndSwitch());
    });
    QObject::connect(&m_title, &WindowTitleService::changed, m_window, [this] { m_window->setTitle(m_title.title()); });
    m_window->show();
}

void Program::showWindow()
{
    m_windowController->show();
}

QCoro::Task<> Program::quit()
{
    co_await m_root.sayGoodbye();
    QCoreApplication::exit(0);
}
