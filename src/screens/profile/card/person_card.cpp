/*
 * Keeps the card of a person current and carries out what the user does with them. Signals of the
 * providers and answers of the service lead to refresh, which gathers the facts, has cardLook make
 * a look of them and announces it if it differs. classBegin has to come before setSubject, which
 * already refreshes through the providers; the requests wait for componentComplete, when the
 * subject is set. A coroutine can outlast the card, so after a wait it touches members only if its
 * Turn is still current.
 */
#include "person_card.h"

#include "l10n/texts.h"
#include "providers/account/security_provider.h"
#include "providers/calls/call_provider.h"
#include "providers/calls/call_settings_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "services/chat/contact_events.h"
#include "services/chat/contact_service.h"
#include "services/transport/api_service.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

void PersonCard::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_texts = engineObject<Texts>(qmlEngine(this));
}

void PersonCard::setSubject(const CardSubject &subject)
{
    m_subject = subject;
    // Until the service's record has come, the opener's stands in for it, so the card isn't empty
    // at first.
    m_user = subject.user;
    refresh();
}

void PersonCard::componentComplete()
{
    connect(&m_providers->chat, &ChatProvider::changed, this, &PersonCard::refresh);
    connect(&m_providers->nicknames, &NicknameProvider::changed, this, &PersonCard::refresh);
    connect(&m_providers->calls.settings, &CallSettingsProvider::changed, this, &PersonCard::refresh);
    connect(m_texts, &Texts::changed, this, &PersonCard::refresh);
    connect(&m_providers->security, &SecurityProvider::changed, this, [this] {
        refresh();
        if (m_providers->security.isChatLocked(m_subject.chatId))       // it would lie over the chat's lock
            emit finished();
    });
    // A changed relation is asked for anew instead of being set here, since refreshUser takes the
    // status from the service's record. Events about other people are passed over.
    const auto askAnew = [this](qint64 userId) {
        if (userId == m_subject.user.id)
            inBackground(refreshUser());
    };
    connect(&m_providers->engine.contactEvents, &ContactEvents::accepted, this, askAnew);
    connect(&m_providers->engine.contactEvents, &ContactEvents::removed, this, askAnew);
    inBackground(refreshUser());
    inBackground(fetchStatusIfMissing());
    // Where there is a chat, followRelation takes the block from it; only without one is the list
    // of blocked people needed.
    if (!m_providers->chat.list().getChatByUserId(m_subject.user.id))
        inBackground(findBlocked());
}

// Their chat hears of changes, and may know more than whoever has opened the card. But nobody tells it when they decline:
// only what is new of it counts, or it would undo what the service's record says.
void PersonCard::followRelation()
{
    const ChatPtr chat = m_providers->chat.list().getChatByUserId(m_subject.user.id);
    if (!chat)
        return;
    m_subject.isBlocked = chat->isBlocked;
    // The exchange stores the chat's present word and returns the one before. If the chat says
    // "accepted" at two refreshes, only the first is news; a "none" that the service's record
    // brings in between therefore stays.
    const bool isNews = std::exchange(m_chatsWord, chat->contactStatus) != chat->contactStatus;
    if (isNews && !chat->contactStatus.isEmpty())
        m_subject.contactStatus = chat->contactStatus;
}

QCoro::Task<> PersonCard::findBlocked()
{
    const Turn life = m_life.current();
    ContactProvider &contacts = m_providers->contacts;
    const bool areKnown = co_await contacts.loadBlockedUsers();
    // If the list could not be loaded, the opener's mark stays: not being found in it would
    // otherwise read as not blocked.
    if (!areKnown || !life.isCurrent())
        co_return;
    m_subject.isBlocked = std::ranges::count(contacts.blockedUsers(), m_subject.user.id, &User::id) > 0;
    refresh();
}

void PersonCard::refresh()
{
    // This comes first because cardLook reads the relation and the block from m_subject.
    followRelation();
    const qint64 userId = m_subject.user.id;
    const ChatPtr chat = m_providers->chat.list().getChat(m_subject.chatId);
    const std::optional<UserStatus> status = m_providers->chat.presence().getUserStatus(userId);
    // The status the card fetched itself serves only while the tracker has none. Without a listed
    // chat isMuted is none, and the look then offers no muting.
    const CardFacts facts{.fresh = m_user, .nickname = m_providers->nicknames.nickname(userId), .status = status ? status : m_status,
                          .calls = m_providers->calls.settings.settings(), .isMuted = chat ? std::optional(chat->isMuted) : std::nullopt,
                          .hasPin = m_providers->security.isChatPinEnabled(m_subject.chatId)};
    const CardLook look = cardLook(m_subject, facts, *m_texts);
    // m_look already holds the new look when the signal goes out, so whoever reads it then gets
    // the new values. An equal look emits nothing.
    if (std::exchange(m_look, look) != look)
        emit changed();
    // The exchange runs only for an authorized look, so a request that waits for its answer keeps
    // its mark.
    if (look.isAuthorized && std::exchange(m_isAdded, false))       // should that end, they can be asked again
        emit addingChanged();
    // Only the step from listed to unlisted closes the card. A chat that has never been listed, as
    // before its first message, leaves it open.
    if (std::exchange(m_isListed, bool(chat)) && !chat)     // deleted, perhaps by the other side
        emit finished();
}

QCoro::Task<> PersonCard::refreshUser()
{
    // Each question makes the earlier ones stale, so when two events ask in quick succession only
    // the answer to the later one is taken, in whatever order they arrive.
    const Turn question = m_questions.next();
    try {
        const QJsonObject answer = co_await m_providers->api.getUserInfo(m_subject.user.id);
        // The person may be under "user", under "data" or be the answer itself; each toObject
        // falls back to the next of these.
        const User fresh = User::fromJson(answer["user"_L1].toObject(answer["data"_L1].toObject(answer)));
        if (!question.isCurrent())
            co_return;
        m_user = fresh;
        if (!fresh.contactStatus.isEmpty())
            m_subject.contactStatus = fresh.contactStatus;  // a list of found people is older than what was asked from here
        refresh();
        // refresh may have emitted nothing: chat() takes the avatar from m_user, while the look of
        // someone who isn't authorized leaves it out.
        emit changed();                                     // the questions name them as the service does
    } catch (const std::exception &error) {
        qInfo("[Profile] the card stays as it was opened: %s", error.what());
    }
}

QCoro::Task<> PersonCard::fetchStatusIfMissing()
{
    if (m_providers->chat.presence().getUserStatus(m_subject.user.id))
        co_return;
    const Turn life = m_life.current();
    try {
        const QJsonObject answer = co_await m_providers->api.getUserStatus(m_subject.user.id);
        if (!life.isCurrent())
            co_return;
        m_status = UserStatus::fromJson(answer);
        refresh();
    } catch (const std::exception &error) {
        qInfo("[Profile] the card shows no presence: %s", error.what());
    }
}

ChatInQuestion PersonCard::chat() const
{
    return {.id = m_subject.chatId, .name = m_user.name, .avatarUrl = m_user.fullAvatarUrl(), .partnerId = m_subject.user.id};
}

void PersonCard::call(const QString &kind)
{
    emit finished();
    inBackground(m_providers->calls.current.initiateCall(m_subject.user.id, kind));
}

// The chat

void PersonCard::write()
{
    emit finished();
    // Without onWrite nothing is opened, and writing only closes the card.
    if (m_subject.onWrite)
        m_subject.onWrite();
}

void PersonCard::search()
{
    emit finished();
    // May be called only when onSearch is set, which canSearch tells: calling an empty
    // std::function throws.
    m_subject.onSearch();
}

void PersonCard::showMessage(qint64 messageId)
{
    // The opener's callback goes first, as its chat is open already; otherwise a page is pushed
    // for the listed chat. With neither, the card stays open.
    if (m_subject.onOpenMessage) {
        emit finished();
        m_subject.onOpenMessage(messageId);
    } else if (const ChatPtr chat = m_providers->chat.list().getChat(m_subject.chatId)) {
        emit finished();
        engineObject<Navigator>(qmlEngine(this))->push(u"ChatPage"_s, {{u"record"_s, QVariant::fromValue(chat)}, {u"targetMessageId"_s, messageId}});
    }
}

void PersonCard::toggleMute()
{
    inBackground(m_providers->chat.list().toggleMute(m_subject.chatId));
}

void PersonCard::clearHistory(bool forEveryone)
{
    inBackground(m_providers->chat.list().clearChat(m_subject.chatId, forEveryone));
    emit finished();
}

void PersonCard::deleteChat(bool forEveryone)
{
    inBackground(removeChat(forEveryone));
}

QCoro::Task<> PersonCard::removeChat(bool forEveryone)
{
    // The card stays open while the chat is being deleted and may be closed meanwhile, so it is
    // looked at again before the signal.
    const Turn life = m_life.current();
    co_await deleteChatAndTell(*m_providers, *m_texts, engineObject<AppToast>(qmlEngine(this)), m_subject.chatId, forEveryone);
    if (life.isCurrent())
        emit finished();
}

// The relation

void PersonCard::addContact()
{
    // Further presses do nothing while a request runs or after it was taken. A failed one leaves
    // m_isAdded false and can be repeated.
    if (!m_isAdding && !m_isAdded)
        inBackground(askForContact());
}

QCoro::Task<> PersonCard::askForContact()
{
    // Two spans are watched. The chats are loaded again as long as the session lasts, even if the
    // card has closed, so the list is taken before the wait; the marks are touched only while the
    // card lives.
    const Turn life = m_life.current(), session = m_providers->chat.session().generation.current();
    ChatList &list = m_providers->chat.list();
    m_isAdding = true;
    emit addingChanged();
    const bool isAdded = co_await m_providers->contacts.addContact(m_subject.user.id);
    if (isAdded && session.isCurrent())
        inBackground(list.loadChats());
    if (!life.isCurrent())
        co_return;
    m_isAdding = false;
    m_isAdded = isAdded;
    emit addingChanged();
}

// The request and the text of a refusal are both made before changeRelation closes the card.
void PersonCard::toggleBlock()
{
    ContactProvider &contacts = m_providers->contacts;
    if (m_subject.isBlocked)
        inBackground(changeRelation(contacts.unblockUser(m_subject.user.id), m_texts->get<"couldNotUnblockPerson">()));
    else
        inBackground(changeRelation(contacts.blockUser(m_subject.user.id), m_texts->get<"couldNotBlockPerson">()));
}

void PersonCard::removeContact()
{
    inBackground(changeRelation(m_providers->contacts.removeContact(m_subject.user.id), m_texts->get<"couldNotRemoveContact">()));
}

// The chats are read when the service has answered: an earlier list would bring back the old marks.
QCoro::Task<> PersonCard::changeRelation(QCoro::Task<bool> request, QString refusal)
{
    // What is needed of the card is taken before finished, which may end it. After the wait only
    // locals and the parameters are used, and those are passed by value so that they live in the
    // coroutine.
    const Errand errand(qmlEngine(this));
    ChatList &list = m_providers->chat.list();
    emit finished();
    const bool isChanged = co_await request;
    if (!isChanged)
        errand.complain(refusal);
    // The chats are loaded after a refusal too.
    if (errand.counts())
        co_await list.loadChats();
}

void PersonCard::report(const QString &reason)
{
    inBackground(sendReport(reason));
}

QCoro::Task<> PersonCard::sendReport(QString reason)
{
    const Errand errand(qmlEngine(this));
    // Both texts are read before the wait, because the card and its m_texts may be gone when the
    // answer comes. The reason is a copy for the same cause: the reference given to report ends
    // with that call.
    const QString sent = m_texts->get<"reportSent">(), refusal = m_texts->get<"couldNotReport">();
    try {
        co_await m_providers->engine.contactService.reportUser(m_subject.user.id, reason);
        errand.say(sent);
    } catch (const std::exception &error) {
        qWarning("[Profile] the report was not taken: %s", error.what());
        errand.complain(refusal);
    }
}
