#include "program.h"

#include "database/database_service.h"
#include "database/media_dims_cache.h"
#include "platform/decoder_process.h"
#include "platform/desktop_window.h"
#include "platform/keyring_secure_store.h"
#include "platform/open_request.h"
#include "platform/patient_secure_store.h"
#include "providers/account/account_unread_watcher.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "providers/account/security_provider.h"
#include "providers/calls/call_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/media/audio_provider.h"
#include "providers/transport/network_proxy_provider.h"
#include "services/media/file_downloads.h"
#include "services/emoji/reaction_animations_service.h"
#include "services/shell/notification_service.h"
#include "services/shell/push_registration.h"
#include "services/sync/event_sync.h"
#include "services/transport/arriving_films.h"
#include "services/transport/web_socket_service.h"
#include "services/voice/transcript_service.h"
#include "theme/motion.h"
#include "utils/background.h"
#include "utils/waiting.h"
#include "utils/writing.h"

using namespace std::chrono_literals;

Program::Program(Machine machine)
    : m_machine(std::move(machine)),
      m_preferences(m_machine.folders.support + "/preferences.json"),
      m_secrets(PatientSecureStore::before(m_machine.secrets, m_preferences)),
      m_accounts(m_preferences),
      m_media(m_machine.folders),
      m_mediaTools(m_machine.folders),
      m_look(m_preferences, *m_machine.appearance),
      m_engine({m_secrets, m_preferences, m_accounts, *m_machine.addressBook, m_media, m_mediaTools,
                m_machine.folders}),
      m_providers({m_machine, m_preferences, m_accounts, m_media, m_log, m_engine,
                   [this](bool isLite) { m_look.theme.setLite(isLite); }}),
      m_tray(*m_machine.tray),
      m_presence([this](bool isVisible) { inBackground(m_engine.sync.sessions.updateVisibility(isVisible)); }),
      m_root(m_providers, m_tray, m_title, *m_machine.badge),
      m_pushes(m_engine.chats, m_look.texts, *m_machine.push),
      m_storyPushes(m_providers, m_look.texts, *m_machine.push),
      m_screens(m_providers, *m_machine.opener),
      m_taps(m_providers, m_screens.openScreens, m_screens.earlyWords, m_look, [this] { showWindow(); }),
      m_requests(m_providers, m_screens.openScreens, m_look.navigator, m_look.toast, m_look.texts,
                 [this](const Chat &chat) { m_taps.show(chat, 0, false); })
{
    connectParts();
    connectNotifications();
    m_look.serve(m_qml);
    setEngineObject(m_qml, *m_machine.clipboard);
    m_screens.serve(m_qml);
    DebugLogService::instance().temporaryFolder = m_machine.folders.temporary;
    DebugLogService::instance().share = [&share = *m_machine.share](QString path, QString) { return share.share({path}); };
}

Program::~Program()
{
    DebugLogService::instance().share = nullptr;            // it outlives the machine
    DecoderProcess::onRefusal = nullptr;
    Ffmpeg::onRefusal = nullptr;
}

void Program::connectParts()
{
    m_engine.sync.sessions.isWindowVisible = [this] { return m_presence.isWindowVisible(); };
    QObject::connect(&m_tray, &TrayService::quitWanted, &m_root, &QCoreApplication::quit);          // heard by ExitRequest
    const auto followMotion = [this] { Motion::setStill(m_machine.appearance->prefersStillness()); };
    QObject::connect(m_machine.appearance.get(), &SystemAppearance::changed, m_machine.appearance.get(), followMotion);
    followMotion();
    if (auto *keyring = dynamic_cast<KeyringSecureStore *>(&m_secrets.keyring()))
        keyring->onMissingKeyring = [this] { m_look.toast.show(m_look.texts.get<"noKeyring">(), {.duration = 8s}); };
    QObject::connect(&m_providers.auth, &AuthProvider::changed, &m_root, [this] { m_look.emojiSet.account = m_accounts.scope(); });
    m_secrets.isSomebodyIn = [this] { return m_providers.auth.state() == AuthState::authenticated; };
    m_secrets.onRefusal = [this] { m_look.toast.show(m_look.texts.get<"keyringRefuses">(), {.isError = true, .duration = 12s}); };

    DecoderProcess::onRefusal = [this] { m_look.toast.show(m_look.texts.get<"noPictures">(), {.isError = true, .duration = 12s}); };
    Ffmpeg::onRefusal = [this](bool isThere) {
        m_look.toast.show(isThere ? m_look.texts.get<"filmsAsTheyAre">() : m_look.texts.get<"noFfmpeg">(), {.isError = true, .duration = 12s});
    };

    QObject::connect(&m_screens.root, &RootScreen::lockChanged, m_machine.dialogs.get(),
                     [this] { m_machine.dialogs->setLocked(m_screens.root.isLocked()); });
    QObject::connect(&m_screens.root, &RootScreen::lockChanged, &m_look.toast, [this] { m_look.toast.setCovered(m_screens.root.isLocked()); });

    QObject::connect(m_machine.connectivity.get(), &Connectivity::interrupted, &m_root, [this] {
        m_engine.leaveConnections();
        m_media.leaveConnections();
        m_providers.arrivingFilms.leaveConnections();
        m_providers.downloads.leaveConnections();
    });
    QObject::connect(&m_engine.socket, &WebSocketService::resubscribed, &m_look.recentPictures, &RecentPictures::askAgain);
    QObject::connect(&m_engine.socket, &WebSocketService::resubscribed, &m_qml, [this] { m_look.emojiPictures.askAgain(m_qml); });
    QObject::connect(&m_engine.database, &DatabaseService::begunAnew, &m_look.toast, [this] {
        m_look.toast.show(m_look.texts.get<"dataSetAside">(), {.isError = true, .duration = 20s});
    });
    QObject::connect(&m_engine.database, &DatabaseService::storageFailed, &m_look.toast, [this] {
        m_look.toast.show(m_look.texts.get<"nothingStored">(), {.isError = true, .duration = 20s});
    }, Qt::SingleShotConnection);

    const ChatNotices *notices = &m_engine.chats.notices();
    QObject::connect(notices, &ChatNotices::titleChanged, &m_title, &WindowTitleService::setActiveChatTitle);
    QObject::connect(notices, &ChatNotices::accountLeft, &m_title, &WindowTitleService::reset);
    const auto play = [this](const char *sound) {
        if (m_providers.chatSettings.soundEnabled() && !m_providers.audio.isPlaying())
            m_machine.sounds->play(sound);
    };
    QObject::connect(notices, &ChatNotices::messageSoundDue, &m_root, [play] { play("msg"); });
    QObject::connect(notices, &ChatNotices::contactRequestSoundDue, &m_root, [play] { play("tuktuk"); });
}

void Program::connectNotifications()
{
    NotificationService &notifications = m_providers.notifications;
    ChatProvider &chats = m_engine.chats;
    const ChatNotices *notices = &chats.notices();
    QObject::connect(notices, &ChatNotices::activeChatChanged, &notifications,
                     [&notifications](std::optional<qint64> chatId) { notifications.activeChatId = chatId; });
    QObject::connect(notices, &ChatNotices::nothingNewIn, &notifications,
                     [&notifications](qint64 chatId) { inBackground(notifications.cancelForChat(chatId)); });
    QObject::connect(notices, &ChatNotices::nothingUnreadIn, &notifications,
                     [&notifications](qint64 chatId) { inBackground(notifications.cancelMessagesOf(chatId)); });
    QObject::connect(notices, &ChatNotices::noReactionIn, &notifications,
                     [&notifications](qint64 chatId) { inBackground(notifications.cancelReactionsIn(chatId)); });
    QObject::connect(&chats, &ChatProvider::messageDeleted, &notifications, [&notifications](qint64 chatId, qint64 messageId) {
        inBackground(notifications.cancelForMessage(chatId, messageId));
    });
    QObject::connect(&m_pushes, &ChatPushes::changed, &notifications, [&notifications](const PushMessage &push) {
        inBackground(notifications.change(push));
    });
    QObject::connect(notices, &ChatNotices::nothingNew, &notifications, [&notifications] { inBackground(notifications.cancelAll()); });

    QObject::connect(&notifications, &NotificationService::chatClicked, &m_root, [this](qint64 chatId, std::optional<qint64> messageId) {
        inBackground(m_taps.openChat(chatId, messageId));
    });
    QObject::connect(&notifications, &NotificationService::contactClicked, &m_root,
                     [this](qint64 userId) { inBackground(m_taps.openChatWithUser(userId)); });
    QObject::connect(&notifications, &NotificationService::storyClicked, &m_root,
                     [this](qint64 userId, std::optional<qint64> storyId) { inBackground(m_taps.openStory(userId, storyId)); });
    QObject::connect(&notifications, &NotificationService::callClicked, &m_root, [this] {
        m_callNotice->open();
        showWindow();
    });
    QObject::connect(&notifications, &NotificationService::otherAccountClicked, &m_root,
                     [this](int slot, const std::function<void()> &then) { inBackground(m_taps.switchAccount(slot, then)); });
    QObject::connect(&notifications, &NotificationService::windowWanted, &m_root, [this] { showWindow(); });
    QObject::connect(&m_root, &RootController::sessionExpired, &notifications, [this, &notifications](const QString &account) {
        if (!notifications.questions.isWindowSeen())
            inBackground(notifications.tellSessionEnded(account, m_look.texts.get<"errorSessionExpired">()));
    });
    QObject::connect(&m_root, &RootController::otherAccountShown, &m_look.toast,
                     [this] { m_look.toast.show(m_look.texts.get<"errorSessionExpired">(), {.isError = true}); });
    QObject::connect(&notifications, &NotificationService::messagePushed, &chats, [&chats](qint64 chatId, std::optional<qint64> messageId) {
        chats.list().incrementUnreadIfNeeded(chatId, messageId);
        if (chats.session().activeChatId != chatId)
            inBackground(chats.loader().refreshMessages(chatId));
    });
    QObject::connect(&notifications, &NotificationService::reactionPushed, &chats,
                     [&chats](qint64 chatId, qint64 messageId) { chats.reactions().addUnseenReaction(chatId, messageId); });
    QObject::connect(&notifications, &NotificationService::otherAccountPushed, &m_providers.unread, &AccountUnreadWatcher::noteIncoming);
    QObject::connect(&m_providers.unread, &AccountUnreadWatcher::recounted, &notifications, [this, &notifications](int slot, int before, int now) {
        inBackground(notifications.tellUnread(slot, before, now, m_look.texts.get<"unreadElsewhere">().arg(now)));
    });
    m_providers.pushRegistration.init();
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
    inBackground(m_providers.transcripts.init());
    inBackground(m_providers.reactionAnimations.sync());
    m_providers.reactionAnimations.startPeriodicSync();
    m_providers.mediaDims.ensureLoaded();
    m_log.init(m_machine.folders.support);
    m_log.log("main() started");
    co_await m_providers.logout.finishInterrupted();
    if (!life.isCurrent())
        co_return;
    m_screens.root.setReady();
}

QCoro::Task<> Program::begin()
{
    try {
        co_await start();
    } catch (const std::exception &failure) {
        DebugLogService::error(QStringLiteral("start: ") + failure.what());
        m_look.toast.show(m_look.texts.get<"dataUnreadable">().arg(QString::fromUtf8(failure.what())),
                          {.isError = true, .duration = 24h});
    }
}

void Program::openWindow()
{
    begin();
    const auto addressOf = [](const char *screen) { return QUrl(QStringLiteral("qrc:/qt/qml/Kolta/Screens/%1.qml").arg(QLatin1String(screen))); };
    for (const char *screen : {"RootWindow", "SplashScreen", "HomeScreen"})
        m_ahead.emplace_back(&m_qml).loadUrl(addressOf(screen), QQmlComponent::Asynchronous);
    QQuickWindow();                             // loads the graphics driver, while another thread reads these
    m_qml.load(addressOf("RootWindow"));
    m_window = qobject_cast<QQuickWindow *>(m_qml.rootObjects().value(0));
    if (!m_window)
        qFatal("the window can't be built");
    m_look.watch(*m_window);
    m_desktopWindow = std::make_unique<QtDesktopWindow>(*m_window);
    m_windowController = std::make_unique<WindowController>(*m_desktopWindow, m_tray, m_presence);
    QObject::connect(m_windowController.get(), &WindowController::attentionChanged, &m_engine.chats, [this](bool isLooking) {
        m_screens.openScreens.choose();         // a call's page may have come over the chat just now
        m_engine.chats.setAppFocused(isLooking);
    });
    QObject::connect(m_windowController.get(), &WindowController::attentionChanged, &m_look.attendance, &Attendance::setSeen);
    QObject::connect(m_desktopWindow.get(), &DesktopWindow::lockChanged, &m_look.attendance,
                     [this] { m_look.attendance.setBehindLock(m_desktopWindow->isBehindLock()); });
    QObject::connect(&m_engine.chats.notices(), &ChatNotices::lookWanted, m_windowController.get(), &WindowController::lookAround);
    QObject::connect(m_windowController.get(), &WindowController::focused, &m_root, &RootController::comeForward);
    QObject::connect(m_windowController.get(), &WindowController::shown, &m_root, [this] {
        inBackground(m_providers.network.checkAndSwitch());
    });
    m_callNotice = std::make_unique<CallNotice>(m_providers, m_look.texts, m_look.toast, *m_desktopWindow);
    CallProvider &call = m_providers.calls.current;
    m_heldInput = std::make_unique<HeldInput>(*m_window, call, m_screens.root, *m_windowController);
    QObject::connect(&m_requests, &OutsideRequests::intruding, m_heldInput.get(), &HeldInput::intrude);
    QObject::connect(&m_look.navigator, &Navigator::uncovering, m_heldInput.get(), &HeldInput::intrudeOnWriter);
    QObject::connect(m_callNotice.get(), &CallNotice::windowWanted, m_windowController.get(),
                     [this] { m_windowController->show(WantedBy::program); });
    QObject::connect(m_desktopWindow.get(), &DesktopWindow::closeRequested, &call, [&call] { inBackground(call.leaveCall()); });
    QObject::connect(&m_title, &WindowTitleService::changed, m_window, [this] { m_window->setTitle(m_title.title()); });
    QObject::connect(m_window, &QQuickWindow::frameSwapped, &m_root, &RootController::showTray, Qt::SingleShotConnection);
    m_trayLimit.start(2s, [this] { m_root.showTray(); });   // the window may lie where nobody sees it
    m_window->show();
}

void Program::showWindow()
{
    m_windowController->invite();
}

void Program::open(const OpenRequest &request)
{
    if (!request.links.isEmpty() && !m_windowController->isInUse())
        m_heldInput->intrudeWithWindow();
    m_windowController->show(WantedBy::user);
    m_requests.open(request);
}

QCoro::Task<> Program::quit()
{
    if (std::exchange(m_isEnding, true))
        co_return;
    const Turn life = m_life.current();
    onQuit();
    m_engine.chats.actions().leave();
    constexpr auto longestSending = 5s;
    const auto sent = inBackground(withLimit(m_engine.sendLast(), longestSending));
    co_await m_root.sayGoodbye();
    if (!life.isCurrent())
        co_return;
    Timer patience;
    patience.start(200ms, [this, life] {                    // it takes longer than the window's own end
        if (!life.isCurrent())
            return;
        m_tray.setVisible(false);
        m_window->hide();
    });
    inBackground(m_engine.socket.disconnect());             // or there would always be something new to write
    co_await sent;
    if (!life.isCurrent())
        co_return;
    co_await keepSecrets();
    co_await Writing::allDone();
    if (life.isCurrent())
        m_preferences.flush();
    QCoreApplication::exit(0);
}

// The keyring may be asking the user, who has left.
QCoro::Task<> Program::keepSecrets()
{
    if (!m_screens.root.isReady())                          // until then nothing in it is the user's
        co_return;
    constexpr milliseconds look = 20ms, longestAnswer = 30s;
    const Turn life = m_life.current();
    for (milliseconds waited{0}; life.isCurrent() && m_secrets.isChanging() && waited < longestAnswer; waited += look)
        co_await sleepFor(look);
}
