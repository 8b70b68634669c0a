/*
 * Builds the parts of the signed-in screen once QML has given the object an engine, wires them
 * together and then starts the account. The start runs as coroutines: the engine opens the user's
 * chats, the list is marked open, and then the look for a program update begins. Later changes of
 * visibility go through setShown, which covers hidden chats, quiets the row order and looks for
 * updates again. Requests from QML, such as locking or forwarding, are passed on to shared
 * services.
 */
#include "home.h"

#include "l10n/texts.h"
#include "platform/clipboard.h"
#include "providers/account/account_unread_watcher.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "screens/chat/recipients/forwarding.h"
#include "screens/news/news_feed.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

#include <QGuiApplication>
#include <QPointer>

Home::Home(QObject *parent) : QObject(parent) {}

Home::~Home() = default;

void Home::classBegin()
{
    // This waits for classBegin because qmlEngine(this) has no engine to give while the
    // constructor runs.
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    const Texts &texts = *engineObject<Texts>(qmlEngine(this));
    m_sidebar = std::make_unique<SidebarWidth>(m_providers->preferences);
    m_me = std::make_unique<OwnProfile>(m_providers->auth, *engineObject<Clipboard>(qmlEngine(this)));
    m_chats = std::make_unique<ListedChats>(*m_providers, texts);
    // Made before the actions and the search, since both are given a reference to it.
    m_openChat = std::make_unique<OpenChat>(m_providers->chat);
    connect(m_openChat.get(), &OpenChat::opened, engineObject<Navigator>(qmlEngine(this)), &Navigator::noteOpened);
    m_actions = std::make_unique<ChatActions>(*m_providers, *m_openChat, texts, *engineObject<AppToast>(qmlEngine(this)));
    m_search = std::make_unique<SidebarSearch>(*m_providers, *m_openChat, texts, *engineObject<AppToast>(qmlEngine(this)));
    connect(m_search.get(), &SidebarSearch::feedWanted, this, [this](const NewsChannel &channel) { NewsFeed::show(qmlEngine(this), channel); });
    m_update = std::make_unique<ProgramUpdate>(*m_providers, *engineObject<AppToast>(qmlEngine(this)), texts);
    connect(&m_providers->security, &SecurityProvider::changed, this, &Home::lockChanged);
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state == Qt::ApplicationActive)
            m_update->lookAgain();          // some windows stand open for weeks
    });
    // Comes last: the coroutines use m_chats and m_update, and may run up to their first
    // suspension inside this call.
    startAccount();
}

// Before the screen's other parts are built: meanwhile the stored chats are read.
void Home::startAccount()
{
    // Without a signed-in user no service starts, though the parts of the screen are already
    // there.
    const std::optional<User> &user = m_providers->auth.user();
    if (!user)
        return;
    m_providers->unread.start();
    inBackground(m_providers->unread.refresh());
    inBackground(m_providers->engine.device.get());         // before anything waits for it
    inBackground(start(user->id));
}

QCoro::Task<> Home::start(qint64 userId)
{
    // The screen can be destroyed while the coroutine waits, so after the wait members are touched
    // only if this pointer still holds.
    const QPointer<Home> home(this);
    const auto opened = inBackground(openAccount(userId));
    co_await opened;
    if (home)
        m_update->look();                   // not before: without the stored chats the service would seem out of reach
}

QCoro::Task<> Home::openAccount(qint64 userId)
{
    const QPointer<Home> home(this);
    co_await m_providers->engine.open(userId);
    if (home)
        m_chats->setOpen();
}

bool Home::canLock() const
{
    return m_providers->security.pinEnabled();
}

void Home::lock()
{
    m_providers->security.lock();
}

void Home::toggleHiddenChats()
{
    if (m_providers->chat.list().hasHiddenChats() && !m_providers->chatSettings.isShakeMode())
        m_chats->toggleHidden();
}

QString Home::nameOf(qint64 chatId) const
{
    ChatProvider &chats = m_providers->chat;
    const ChatPtr chat = chats.list().getChat(chatId);
    // A chat that the list doesn't know gives a null string.
    return chat ? chat->displayNameFor(chats.session().currentUserId) : QString();
}

void Home::forward(const QVariantList &messageIds, qint64 chatId)
{
    QList<qint64> ids;
    for (const QVariant &id : messageIds)
        ids.append(id.toLongLong());
    inBackground(engineObject<Forwarding>(qmlEngine(this))->forward(ids, {chatId}));
}

void Home::setShown(bool isShown)
{
    // The exchange gives back the old value, so setting the same state twice neither disturbs the
    // list nor emits a signal.
    if (std::exchange(m_isShown, isShown) == isShown)
        return;
    if (!isShown)
        m_chats->coverHidden();
    DebugLogService::general(QStringLiteral("chatlist lifecycle=%1 wasPaused=%2 chats=%3")
                                 .arg(isShown ? QStringLiteral("resumed") : QStringLiteral("paused"),
                                      QVariant(m_wasPaused).toString(), QString::number(m_chats->order().length())));
    // Going out of sight passes false and coming back passes true, so after a return the rows are
    // held until the quiet ends.
    if (!isShown || m_wasPaused)
        m_chats->order().beQuiet(isShown);
    if (isShown && m_wasPaused)
        m_update->lookAgain();
    m_wasPaused = !isShown;
    emit shownChanged();
}
