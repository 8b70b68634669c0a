#include "notification_service.h"

#include "services/account/account_privacy.h"
#include "services/media/media_file_cache.h"
#include "utils/background.h"
#include "utils/media_key.h"
#include "utils/notification_log.h"
#include "utils/short_text.h"
#include "utils/shown_name.h"
#include "utils/waiting.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const auto handledPushKey = u"last_handled_opened_push"_s;
const auto sessionPayload = u"session"_s;
constexpr milliseconds pictureLimit = 3s;   // the message itself is what counts

QString firstOf(std::initializer_list<QString> texts)
{
    const auto found = std::find_if(texts.begin(), texts.end(), [](const QString &text) { return !text.isNull(); });
    return found == texts.end() ? QString() : *found;
}

QString valueOf(const PushMessage &push, const QString &key)
{
    return push.data.contains(key) ? u""_s + push.data[key] : QString();
}

QString titleOf(const PushMessage &push) { return firstOf({push.title, valueOf(push, u"title"_s), valueOf(push, u"sender_name"_s)}); }
QString bodyOf(const PushMessage &push) { return firstOf({push.body, valueOf(push, u"body"_s), valueOf(push, u"text"_s)}); }
QString messageOf(const PushMessage &push) { return firstOf({valueOf(push, u"message_id"_s), valueOf(push, u"msg_id"_s)}); }

std::optional<qint64> messageIdOf(const PushMessage &push)
{
    return push.number(push.data.contains("message_id") ? u"message_id"_s : u"msg_id"_s);
}

std::optional<qint64> numberIn(const QString &text)
{
    bool isNumber = false;
    const qint64 read = text.toLongLong(&isNumber);
    return isNumber ? std::optional(read) : std::nullopt;
}

// A reaction leaves alone what tells of an unread message.
qint64 noticeIdOf(qint64 chatId, bool isReaction)
{
    constexpr qint64 reactions = -(qint64(1) << 50);
    return isReaction ? reactions - chatId : chatId;
}

qint64 noticeIdOf(const PushMessage &push)
{
    return noticeIdOf(push.number(u"chat_id"_s).value_or(0), push.type() == "reaction"_L1);
}

QString summaryOf(const PushMessage &push, const PushRecipient &recipient)
{
    const QString type = push.type().isEmpty() ? u"message"_s : push.type();
    const QString id = recipient.recipientId ? QString::number(*recipient.recipientId) : u"не указан"_s;
    const QString account = recipient.account ? u"другая учётка (%1)"_s.arg(recipient.account->name) : u"активная учётка"_s;
    return Clock::current().now().toString(u"HH:mm:ss"_s) + u" type=%1 chat=%2 получатель=%3 → %4"_s.arg(type, push.data.value("chat_id"), id, account);
}

void logSilence(const PushMessage &push, const char *reason)
{
    logNoNotification(push.number(u"chat_id"_s).value_or(0), messageIdOf(push).value_or(0), reason);
}

} // namespace

NotificationService::NotificationService(const Ports &ports, NotificationQuestions questions)
    : questions(std::move(questions)), m_ports(ports), m_avatars(ports.temporaryFolder)
{
}

QCoro::Task<> NotificationService::init()
{
    const Turn life = m_life.current();
    m_ports.notifier.onClick = [this](const QString &payload) { click(payload); };
    m_ports.push.onMessage = [this](const PushMessage &push) { inBackground(receive(push)); };
    m_ports.push.onOpened = [this](const PushMessage &push) { open(push); };
    try {
        const QString status = co_await m_ports.push.requestPermission();
        if (!life.isCurrent())
            co_return;
        m_permissionStatus = status;
    } catch (const std::exception &error) {
        qWarning("🔔 ❌ requestPermission failed: %s", error.what());
    }
    if (!life.isCurrent())
        co_return;
    try {
        const std::optional<PushMessage> first = co_await m_ports.push.initialMessage();
        if (life.isCurrent() && first)
            m_start.start(1s, [this, first] { open(*first); });
    } catch (const std::exception &error) {
        qWarning("🔔 ❌ getInitialMessage failed: %s", error.what());
    }
}

// What arrives

QCoro::Task<> NotificationService::receive(PushMessage push)
{
    const QString type = push.type();
    if (type == "update_available"_L1)
        co_return;
    const PushRecipient recipient = PushRecipient::of(push, m_ports.accounts);
    m_lastPushSummary = summaryOf(push, recipient);
    DebugLogService::push(u"foreground push: "_s + m_lastPushSummary);
    const auto account = recipient.account ? recipient.account : m_ports.accounts.active();
    if (account && account->notificationsOff) {
        DebugLogService::push(u"foreground push dropped: notifications are off for user %1"_s.arg(account->userId));
        co_return;
    }
    if (recipient.account) {
        if (type.isEmpty() || type == "message"_L1)
            emit otherAccountPushed(recipient.account->slot);
        co_await showForOtherAccount(push, recipient);
    } else if (type == "call"_L1) {
        emit callPushed(push);
    } else if (type == "call_status"_L1) {
        noteCallStatus(push);
    } else if (type == "contact_joined"_L1) {
        co_await showContactJoined(push);
    } else {
        co_await receiveInChat(push, recipient, hasSound(push));
    }
}

QCoro::Task<> NotificationService::change(PushMessage push)
{
    if (!tellsOf(push))
        co_return;
    const qint64 noticeId = noticeIdOf(push);
    const bool hasSounded = m_newest.value(noticeId).isShown;
    if (bodyOf(push).isNull())
        co_await withdraw(noticeId);
    else
        co_await receiveInChat(push, PushRecipient::of(push, m_ports.accounts), !hasSounded && hasSound(push));
}

// One notification for each account: nobody tells which chats it is about.
QCoro::Task<> NotificationService::tellUnread(int slot, int before, int now, QString text)
{
    const QList<AccountEntry> others = m_ports.accounts.others();
    const auto account = std::find_if(others.begin(), others.end(), [slot](const AccountEntry &other) { return other.slot == slot; });
    if (account == others.end())
        co_return;
    const PushRecipient recipient{account->userId, *account};
    const qint64 id = recipient.notificationId(0, 0);
    PushMessage push;
    push.data = {{u"body"_s, text}};
    if (now == 0)
        co_await m_ports.notifier.cancel(id);
    else if (now > before && account->notificationsOff)
        DebugLogService::push(u"no notification: %1 unread, notifications are off for user %2"_s.arg(now).arg(account->userId));
    else if (now > before)
        co_await showForOtherAccount(push, recipient, id);
}

QCoro::Task<> NotificationService::cancelUnread()
{
    const auto account = m_ports.accounts.active();
    if (!account)
        co_return;
    const PushRecipient recipient{account->userId, account};
    co_await m_ports.notifier.cancel(recipient.notificationId(0, 0));
}

void NotificationService::noteCallStatus(const PushMessage &push)
{
    static const QStringList known{u"ended"_s, u"cancelled"_s, u"missed"_s, u"declined"_s, u"accepted_elsewhere"_s};
    const auto callId = push.number(u"call_id"_s);
    const QString status = push.data.value("status");
    if (callId && known.contains(status))
        emit callStatusPushed(*callId, status);
}

QCoro::Task<> NotificationService::showContactJoined(PushMessage push)
{
    DesktopNotification notification;
    notification.id = Clock::current().now().toMSecsSinceEpoch() & 0x7FFFFFFF;
    notification.title = u"KOLTA"_s;
    notification.body = push.data.value("user_name") + u" теперь в KOLTA!"_s;
    notification.category = NotificationCategory::contacts;
    notification.hasSound = hasSound(push);
    notification.payload = u"contact_joined:"_s + push.data.value("user_id");
    return show(notification);
}

bool NotificationService::isActive(std::optional<qint64> chatId) const
{
    return chatId && chatId == activeChatId && questions.isWindowSeen();
}

bool NotificationService::isHidden(std::optional<qint64> chatId) const
{
    return questions.isAppLocked() || (chatId && (questions.isChatHidden(*chatId) || questions.isChatPinLocked(*chatId)));
}

const char *NotificationService::whySilent(std::optional<qint64> chatId, bool isReaction) const
{
    if (isReaction && !questions.isNotifyReactions())
        return "reactions don't notify";
    const NotificationMode mode = questions.notificationMode();
    if (mode == NotificationMode::Contacts && chatId)
        return questions.isContactChat(*chatId) ? nullptr : "only contacts notify";
    return mode == NotificationMode::Off ? "notifications are off" : nullptr;
}

// A message that the program has heard of otherwise has sounded already.
bool NotificationService::hasSound(const PushMessage &push) const
{
    const bool hasSounded = push.isCounted && push.type() != "reaction"_L1;
    return !hasSounded && questions.isSoundEnabled();
}

bool NotificationService::tellsOf(const PushMessage &push) const
{
    const qint64 noticeId = noticeIdOf(push);
    const Told told = m_newest.value(noticeId);
    const QList<ShownNotification> shown = m_ports.notifier.shown();
    const auto isItsOwn = [noticeId](const ShownNotification &notification) { return notification.id == noticeId; };
    return told.number != 0 && told.messageId == messageIdOf(push) && (!told.isShown || std::any_of(shown.begin(), shown.end(), isItsOwn));
}

QCoro::Task<> NotificationService::receiveInChat(PushMessage push, PushRecipient recipient, bool isSounding)
{
    const auto chatId = push.number(u"chat_id"_s);
    const auto messageId = messageIdOf(push);
    const bool isReaction = push.type() == "reaction"_L1;
    if (isActive(chatId)) {
        logSilence(push, "the chat is in view");
        co_await cancelForChat(*chatId);
        co_return;
    }
    if (chatId && !push.isCounted) {
        if (!isReaction)
            emit messagePushed(*chatId, messageId);
        else if (messageId)
            emit reactionPushed(*chatId, *messageId);
    }
    const bool isEmpty = titleOf(push).isNull() && bodyOf(push).isNull() && !isHidden(chatId);
    if (const char *reason = isEmpty ? "it has no words" : whySilent(chatId, isReaction)) {
        logSilence(push, reason);
        co_return;
    }

    const quint64 number = ++m_count;
    const qint64 noticeId = chatId ? noticeIdOf(*chatId, isReaction) : -qint64(number);        // no chat has such an id
    if (chatId)
        m_newest.insert(noticeId, {number, messageId});
    const int slot = m_ports.accounts.activeSlot();
    const Turn life = m_life.current();
    QString picture;
    if (const QString avatar = push.data.value("avatar_url"); !avatar.isEmpty() && !isHidden(chatId))
        picture = co_await pictureOf(avatar);
    // Meanwhile the chat may have been read or locked, a newer message may have come, and the account may be another.
    if (!life.isCurrent())
        co_return;
    const bool isOutdated = chatId && m_newest.value(noticeId).number != number;
    const char *reason = slot != m_ports.accounts.activeSlot() ? "the account is another"
        : isActive(chatId) ? "the chat is in view" : isOutdated ? "it was read, or a newer one has come" : nullptr;
    if (reason) {
        logSilence(push, reason);
        co_return;
    }

    DesktopNotification notification;
    notification.id = noticeId;
    notification.hasSound = isSounding;
    notification.payload = push.type().startsWith("story."_L1)
        ? u"story:%1:%2"_s.arg(push.data.value("user_id"), push.data.value("story_id"))
        : recipient.payload(chatId ? QString::number(*chatId) : u"null"_s, messageOf(push));
    if (isHidden(chatId)) {
        notification.title = u"KOLTA"_s;
        notification.body = u"Новое сообщение"_s;
    } else {
        notification.title = titleOf(push);
        if (const QString known = chatId ? questions.chatTitleFor(*chatId, notification.title) : QString(); !known.isNull())
            notification.title = known;
        notification.body = bodyOf(push);
        notification.picture = picture;
    }
    co_await show(notification);
    if (!life.isCurrent() || !chatId)
        co_return;
    if (!m_newest.contains(noticeId)) {                     // all were taken away while the desktop was taking this one
        logSilence(push, "it was read while the desktop was taking it");
        co_await m_ports.notifier.cancel(noticeId);
    } else if (m_newest[noticeId].number == number) {
        m_newest[noticeId].isShown = true;
    }
}

QCoro::Task<> NotificationService::showForOtherAccount(PushMessage push, PushRecipient recipient, std::optional<qint64> id)
{
    static const QStringList silent{u"call"_s, u"call_status"_s, u"contact_joined"_s};
    const bool isOff = questions.notificationMode() == NotificationMode::Off;
    if (isOff || silent.contains(push.type()) || push.type().startsWith("story"_L1)) {
        logSilence(push, isOff ? "notifications are off" : "its kind isn't told of other accounts");
        co_return;
    }
    const auto chatId = push.number(u"chat_id"_s);
    const AccountPrefs account(m_ports.preferences, recipient.account->scope());
    const bool isHidden = account_privacy::hasPin(account) || account_privacy::isKept(account, chatId);
    const QString title = titleOf(push), body = bodyOf(push);
    DesktopNotification notification;
    notification.id = id ? *id : recipient.notificationId(chatId, -qint64(++m_count));
    notification.title = recipient.title(isHidden || title.isNull() ? u"KOLTA"_s : title);
    notification.body = isHidden || body.isNull() ? u"Новое сообщение"_s : body;
    notification.hasSound = hasSound(push);
    notification.payload = recipient.payload(push.data.value("chat_id"), messageOf(push));
    co_await show(notification);
}

QCoro::Task<QString> NotificationService::pictureOf(QString address)
{
    const Turn life = m_life.current();
    try {
        const MediaRequest request{.url = address, .key = mediaKeyOf(address), .isForView = true};      // as the chat list has it
        auto file = withLimit(m_ports.media.getFile(request), pictureLimit);
        const QString path = co_await file;
        if (!life.isCurrent())
            co_return QString();
        auto circle = withLimit(m_avatars.of(path), pictureLimit);
        const QString picture = co_await circle;
        co_return picture;
    } catch (const std::exception &error) {
        qWarning("🔔 Avatar download failed: %s", error.what());
    }
    co_return QString();
}

QCoro::Task<> NotificationService::show(DesktopNotification notification)
{
    constexpr qsizetype longestTitle = 100, longestBody = 500;
    notification.title = shortened(shownName(notification.title), longestTitle);
    notification.body = shortened(notification.body, longestBody);
    try {
        co_await m_ports.notifier.show(notification);
    } catch (const std::exception &error) {
        qWarning("🔔 ❌ The notification can't be shown: %s", error.what());
        DebugLogService::push(u"no notification: the desktop didn't take it"_s);
    }
}

// What goes

QCoro::Task<> NotificationService::cancelForChat(qint64 chatId)
{
    const qint64 reactionsId = noticeIdOf(chatId, true);
    m_newest.remove(chatId);
    m_newest.remove(reactionsId);
    // What came while another account was the active one has an id of its own.
    QList<qint64> ids = PushRecipient::clearableForActiveAccount(m_ports.notifier.shown(), m_ports.accounts, chatId);
    for (const qint64 id : {reactionsId, chatId}) {         // also one that the desktop is taking
        if (!ids.contains(id))
            ids.prepend(id);
    }
    co_await cancel(ids);
}

QCoro::Task<> NotificationService::cancelReactionsIn(qint64 chatId)
{
    return withdraw(noticeIdOf(chatId, true));
}

QCoro::Task<> NotificationService::withdraw(qint64 noticeId)
{
    m_newest.remove(noticeId);
    return m_ports.notifier.cancel(noticeId);
}

// All at once: a newer one may take an old one's place meanwhile.
QCoro::Task<> NotificationService::cancel(QList<qint64> ids)
{
    std::vector<QCoro::Task<>> closings;
    for (const qint64 id : std::as_const(ids))
        closings.push_back(m_ports.notifier.cancel(id));
    for (QCoro::Task<> &closing : closings)
        co_await closing;
}

QCoro::Task<> NotificationService::cancelForMessage(qint64 chatId, qint64 messageId)
{
    for (const bool isReaction : {false, true}) {
        const qint64 noticeId = noticeIdOf(chatId, isReaction);
        if (m_newest.value(noticeId).messageId == messageId)
            inBackground(withdraw(noticeId));
    }
    co_return;
}

QCoro::Task<> NotificationService::cancelStories(std::function<bool(qint64 storyId)> isOver)
{
    const Turn life = m_life.current();
    const QList<ShownNotification> shown = m_ports.notifier.shown();
    for (const ShownNotification &notification : shown) {
        const auto storyId = notification.payload.startsWith("story:"_L1) ? numberIn(notification.payload.section(u':', 2, 2)) : std::nullopt;
        if (life.isCurrent() && storyId && isOver(*storyId))
            co_await m_ports.notifier.cancel(notification.id);
    }
}

QCoro::Task<> NotificationService::cancelAll()
{
    m_newest.clear();
    QList<qint64> ids = PushRecipient::clearableForActiveAccount(m_ports.notifier.shown(), m_ports.accounts);
    ids.removeOne(sessionNoticeId);                         // the account that it tells of isn't the active one any more
    return cancel(ids);
}

QCoro::Task<> NotificationService::tellSessionEnded(QString account, QString text)
{
    DesktopNotification notification;
    notification.id = sessionNoticeId;
    notification.title = account.isEmpty() ? u"KOLTA"_s : u"KOLTA → "_s + account;
    notification.body = text;
    notification.hasSound = questions.isSoundEnabled();
    notification.payload = sessionPayload;
    return show(notification);
}

QCoro::Task<> NotificationService::cancelSessionEnded()
{
    return m_ports.notifier.cancel(sessionNoticeId);
}

QCoro::Task<QString> NotificationService::refreshPermissionStatus()
{
    const Turn life = m_life.current();
    try {
        const QString status = co_await m_ports.push.permission();
        if (!life.isCurrent())
            co_return QString();
        m_permissionStatus = status;
    } catch (const std::exception &error) {
        qWarning("🔔 getNotificationSettings failed: %s", error.what());
    }
    co_return life.isCurrent() ? m_permissionStatus : QString();
}

// Clicks

void NotificationService::click(const QString &payload)
{
    if (payload == sessionPayload) {
        emit windowWanted();
        return;
    }
    if (payload == PushRecipient::callPayload) {
        emit callClicked();
        return;
    }
    if (payload.startsWith("contact_joined:"_L1)) {
        if (const auto userId = numberIn(payload.section(u':', -1)))
            emit contactClicked(*userId);
        return;
    }
    if (payload.startsWith("story:"_L1)) {
        if (const auto userId = numberIn(payload.section(u':', 1, 1)))
            emit storyClicked(*userId, numberIn(payload.section(u':', 2, 2)));
        return;
    }
    const auto chatId = numberIn(payload.section(u'|', 0, 0));
    const auto messageId = numberIn(payload.section(u'|', 1, 1));
    if (!chatId && !payload.startsWith("||"_L1))            // that is a whole account
        return;
    const auto openIt = [this, chatId, messageId] {
        if (chatId)
            emit chatClicked(*chatId, messageId);
        else
            emit windowWanted();
    };
    if (const auto other = PushRecipient::otherAccountOfPayload(payload, m_ports.accounts))
        emit otherAccountClicked(other->slot, openIt);
    else
        openIt();
}

// The same one may come twice: when it starts the program, and as one of those that were clicked.
void NotificationService::open(const PushMessage &push)
{
    QString key = push.id;
    if (key.isEmpty()) {
        const QString subject = firstOf({valueOf(push, u"story_id"_s), valueOf(push, u"message_id"_s), valueOf(push, u"chat_id"_s), u"null"_s});
        key = push.type() + u'|' + subject + u'|' + (push.sentAt ? QString::number(push.sentAt->toMSecsSinceEpoch()) : u"null"_s);
    }
    if (m_ports.preferences.getString(handledPushKey) == key)
        return;
    m_ports.preferences.setString(handledPushKey, key);
    route(push);
}

void NotificationService::route(const PushMessage &push)
{
    if (const PushRecipient recipient = PushRecipient::of(push, m_ports.accounts); recipient.account) {
        emit otherAccountClicked(recipient.account->slot, [this, push] { route(push); });
        return;
    }
    const QString type = push.type();
    if (type == "call"_L1) {
        emit callPushed(push);
        return;
    }
    if (type == "story.created"_L1 || type == "story.liked"_L1) {
        if (const auto author = push.number(u"user_id"_s))
            emit storyClicked(*author, push.number(u"story_id"_s));
        return;
    }
    const auto chatId = push.number(u"chat_id"_s), messageId = messageIdOf(push);
    if (!chatId)
        return;
    if (type == "reaction"_L1 && messageId)
        emit reactionPushed(*chatId, *messageId);
    emit chatClicked(*chatId, messageId);
}
