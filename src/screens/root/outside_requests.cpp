#include "outside_requests.h"

#include "l10n/texts.h"
#include "platform/open_request.h"
#include "providers/account/auth_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/links/linked_places.h"
#include "providers/session_providers.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/chat/conversation/open_screens.h"
#include "utils/background.h"
#include "utils/public_links.h"
#include "widgets/pages/navigator.h"

#include <QQmlEngine>

using namespace Qt::StringLiterals;

OutsideRequests::OutsideRequests(SessionProviders &providers, const OpenScreens &screens, Navigator &navigator, AppToast &toast, const Texts &texts,
                                 std::function<void(const Chat &)> openChat)
    : m_providers(providers), m_screens(screens), m_navigator(navigator), m_toast(toast), m_texts(texts),
      m_door(providers, toast, texts), m_visits(providers, toast, texts, m_door)
{
    QQmlEngine::setObjectOwnership(&m_visits, QQmlEngine::CppOwnership);        // a dialog gets it
    connect(&m_door, &ChatDoor::opened, this, [this, openChat](const Chat &chat, bool isAnswer) {
        const ChatScreenItem *screen = m_screens.newestOf(chat.id);
        const bool isInUse = m_navigator.topIndex() < 0 && screen && screen->hasActiveFocus();     // who writes there goes on
        if (!isAnswer && !isInUse)
            emit intruding();
        openChat(chat);
    });
    // The first screen follows the same signal: what is asked for opens over it.
    connect(&providers.auth, &AuthProvider::changed, this, &OutsideRequests::deliver, Qt::QueuedConnection);
}

void OutsideRequests::open(const OpenRequest &request)
{
    for (const QUrl &link : request.links)
        openLink(link);
    if (!request.files.isEmpty())
        share({.filePaths = request.files});
}

void OutsideRequests::openLink(const QUrl &link)
{
    const QString handle = handleInOwnLink(link);
    if (handle.isEmpty())
        return;
    m_handle = handle;
    deliver();
}

void OutsideRequests::share(const SharedContent &content)
{
    qInfo("📎 Share intent received: files=%d", int(content.filePaths.size()));
    m_content = content;
    deliver();
}

bool OutsideRequests::isSomebodyIn() const
{
    const AuthProvider &auth = m_providers.auth;
    return auth.state() == AuthState::authenticated && !auth.inAccountTransition();
}

void OutsideRequests::deliver()
{
    if (!isSomebodyIn())
        return;
    if (const QString handle = std::exchange(m_handle, QString()); !handle.isNull())
        inBackground(visit(handle));
    if (const auto content = std::exchange(m_content, std::nullopt)) {
        makeRoom();
        m_navigator.push(u"ShareTargetScreen"_s, {{u"shared"_s, QVariant::fromValue(*content)}});
    }
}

QCoro::Task<> OutsideRequests::visit(QString handle)
{
    const Turn latest = m_life.next(), session = m_providers.chat.session().generation.current();
    const auto answer = co_await m_providers.linkedPlaces.resolve(handle);
    if (!latest.isCurrent())
        co_return;
    if (!answer) {
        qInfo("🔗 Deep link resolve error: nothing is known of it");
        if (session.isCurrent())
            m_toast.show(m_texts.get<"couldNotOpenChat">(), {.isError = true});
        co_return;
    }
    const LinkedPlace place = LinkedPlace::of(handle, *answer);
    if (place.id == 0)
        co_return;
    if (m_visits.visit(place))
        co_return;
    emit intruding();
    makeRoom();
    const QVariantMap question{{u"visits"_s, QVariant::fromValue(&m_visits)}, {u"place"_s, QVariant::fromValue(place)}};
    if (place.isPerson)
        showUserProfileModal(m_navigator, m_visits.cardOf(place));
    else
        m_navigator.showPopup(u"JoinDialog"_s, question);
}

void OutsideRequests::makeRoom()
{
    if (!m_screens.holdWork())
        m_navigator.dismissPopups();                        // they would lie over it, or beneath in a heap
}
