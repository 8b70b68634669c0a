#include "refusal_notices.h"

#include "l10n/texts.h"
#include "open_screens.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/links/linked_places.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/location/live_location_provider.h"
#include "providers/location/locations.h"
#include "providers/media/audio_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_upload_provider.h"
#include "providers/stories/story_upload_failure.h"
#include "screens/chat/text/link_opener.h"
#include "utils/custom_emoji_text.h"
#include "utils/graphemes.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"
#include "widgets/window/attendance.h"

#include <QGuiApplication>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

QString within(const QString &chat, QString sentence)
{
    if (sentence.size() > 1 && sentence[1].isLower())
        sentence[0] = sentence[0].toLower();
    return chat + ": "_L1 + sentence;
}

} // namespace

RefusalNotices::RefusalNotices(QQmlEngine &engine, SessionProviders &providers)
    : QObject(&engine), m_engine(engine), m_providers(providers)
{
    const ChatProvider *chats = &providers.chat;
    const auto texts = [this]() -> const Texts & { return *engineObject<Texts>(&m_engine); };
    connect(chats, &ChatProvider::uploadRefused, this, &RefusalNotices::tell);
    connect(&providers.pinnedMessages, &PinnedMessagesProvider::refused, this, &RefusalNotices::tell);
    connect(&providers.linkedPlaces, &LinkedPlaces::refused, this, &RefusalNotices::tell);
    connect(&providers.contacts, &ContactProvider::refused, this, &RefusalNotices::tell);
    connect(chats, &ChatProvider::deleteFailed, this, [this](qint64 chatId) { tell(chatId, fixedText<"couldNotDelete">()); });
    connect(chats, &ChatProvider::reactionFailed, this, [=, this](qint64 chatId) { tell(chatId, texts().get<"couldNotReact">()); });
    connect(chats, &ChatProvider::clearFailed, this, [=, this](qint64 chatId) { tell(chatId, texts().get<"couldNotClear">()); });
    connect(chats, &ChatProvider::editFailed, this, [this, chats](qint64 chatId) {
        if (chats->session().activeChatId != chatId)        // else it is back in the field, which says so
            tell(chatId, fixedText<"couldNotEdit">());
    });
    connect(&providers.audio, &AudioProvider::failed, this, [=, this](qint64 chatId) { tell(chatId, texts().get<"couldNotPlay">()); });
    connect(engineObject<LinkOpener>(&engine), &LinkOpener::failed, this, [=, this](const QUrl &address) {
        show(address.scheme() == u"tel"_s ? texts().get<"nothingDials">() : texts().get<"couldNotOpenLink">());
    });
    connect(chats, &ChatProvider::removedFromGroup, this, [=, this] { show(texts().get<"removedFromGroup">()); });
    connect(chats, &ChatProvider::groupEnded, this, [=, this](qint64 chatId, const QString &name, bool isDeleted, bool hasRefused) {
        // What was being written there goes with it, also from under another page.
        const bool isMissed = hasRefused && !m_providers.chat.list().isChatHidden(chatId);
        if ((isMissed || engineObject<OpenScreens>(&m_engine)->isOpen(chatId)) && !m_providers.security.isChatLocked(chatId))
            show((isDeleted ? texts().get<"groupDeleted">() : texts().get<"groupClosed">()).arg(name));
    });
    connect(chats, &ChatProvider::storageQuotaExceeded, this, [this] {
        if (!std::exchange(m_isStorageNoticeOpen, true))
            engineObject<Navigator>(&m_engine)->showPopup(u"StorageFullDialog"_s, {{u"notices"_s, QVariant::fromValue<QObject *>(this)}});
    });
    connect(&providers.locations.live, &LiveLocationProvider::stopFailed, this, [=, this] { show(texts().get<"placeNotStopped">()); });
    const StoriesUploadProvider *stories = &providers.stories.uploads;
    connect(stories, &StoriesUploadProvider::uploadFailed, this, [this](const QString &error, int retries) {
        show(fixedText<"storyUploadFailed">().arg(QString::number(retries + 1), graphemes::shortened(StoryUploadFailure::forTheUser(error), 140)));
    });
    connect(stories, &StoriesUploadProvider::withdrawalFailed, this, [=, this] { show(texts().get<"storyNotWithdrawn">()); });
    connect(&providers.security, &SecurityProvider::changed, this, &RefusalNotices::showMissed);
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &RefusalNotices::showMissed, Qt::QueuedConnection);
    // Behind a lock of the desktop the program may stay the active one.
    connect(engineObject<Attendance>(&engine), &Attendance::seenChanged, this, &RefusalNotices::showMissed, Qt::QueuedConnection);
}

void RefusalNotices::tell(qint64 chatId, const QString &text)
{
    const ChatProvider &chats = m_providers.chat;
    const ChatPtr chat = m_providers.chat.list().getChat(chatId);
    const bool isSecret = m_providers.chat.list().isChatHidden(chatId) || m_providers.security.isChatPinEnabled(chatId);
    show(!chat || isSecret || chats.session().activeChatId == chatId ? text : within(chats.titleOf(*chat), text));
}

bool RefusalNotices::isSeen() const
{
    return m_providers.chat.session().isAppFocused && !m_providers.security.isLocked();
}

void RefusalNotices::show(const QString &text)
{
    if (!isSeen()) {
        if (!m_session.isCurrent())
            m_missed.clear();
        m_session = m_providers.chat.session().generation.current();
        if (!m_missed.contains(text))
            m_missed.append(text);
        return;
    }
    AppToast &toast = *engineObject<AppToast>(&m_engine);
    const auto isSaid = [&text](const QVariantMap *notice) { return notice && notice->value(u"message"_s) == text; };
    if (isSaid(toast.toasts()->last()) || isSaid(toast.revealed()->last()))  // of another message, just now
        return;
    toast.tell(text, true);
}

void RefusalNotices::showMissed()
{
    if (m_missed.isEmpty() || !isSeen())
        return;
    const QString missed = std::exchange(m_missed, {}).join(u'\n');
    if (m_session.isCurrent())
        engineObject<AppToast>(&m_engine)->show(missed, {.isError = true, .duration = 5s});
}
