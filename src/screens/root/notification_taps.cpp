#include "notification_taps.h"

#include "database/chat_debug_log.h"
#include "early_words.h"
#include "providers/account/account_switcher.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/stories/viewer/story_viewer.h"
#include "texts/interface_text.h"
#include "utils/waiting.h"
#include "widgets/engine/look.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QCoro::Task<> waitAtMost(QCoro::Task<> task, milliseconds limit)
{
    try {
        co_await withLimit(std::move(task), limit);
    } catch (const std::exception &) {                      // the way goes on with what is there
    }
}

} // namespace

NotificationTaps::NotificationTaps(SessionProviders &providers, const OpenScreens &screens, EarlyWords &words, Look &look,
                                   std::function<void()> showWindow)
    : m_providers(providers), m_screens(screens), m_words(words), m_navigator(look.navigator), m_toast(look.toast), m_texts(look.texts),
      m_showWindow(std::move(showWindow))
{
}

Turn NotificationTaps::turn()
{
    m_words.settle();
    return m_life.next();
}

bool NotificationTaps::isWanted(const Turn &life, const Turn &session)
{
    if (life.isCurrent() && !session.isCurrent())
        m_words.take();                                     // the next account has nothing to do with them
    return life.isCurrent() && session.isCurrent();
}

void NotificationTaps::awaitChat(qint64 chatId)
{
    const Turn session = m_providers.chat.session().generation.current();
    const auto keep = [this, chatId, session](const QString &words) {
        if (session.isCurrent())
            write(chatId, words);
    };
    m_words.begin(keep, std::exchange(m_wordsBefore, QString()));
}

void NotificationTaps::write(qint64 chatId, const QString &words)
{
    if (words.isEmpty() || m_providers.security.isChatLocked(chatId))       // they may be its PIN
        return;
    if (const ChatScreenItem *screen = m_screens.newestOf(chatId)) {
        screen->composer()->setText(screen->composer()->text() + words);
        return;
    }
    ChatMemory &memory = m_providers.chat.memory();
    ChatDraft draft = memory.getDraft(chatId);
    draft.text += words;
    memory.saveDraft(chatId, draft, memory.getWaitingDrafts(chatId));
}

void NotificationTaps::enter(qint64 chatId)
{
    if (const ChatScreenItem *screen = m_screens.newestOf(chatId))
        screen->enterText();
}

void NotificationTaps::giveBack(qint64 chatId)
{
    const QString words = m_words.take();
    if (m_providers.security.isChatLocked(chatId))          // they may be its PIN
        return;
    if (const qint64 open = m_providers.chat.session().activeChatId.value_or(chatId))
        write(open, words);
}

QCoro::Task<> NotificationTaps::openChat(qint64 chatId, std::optional<qint64> messageId)
{
    ChatProvider &chats = m_providers.chat;
    m_showWindow();
    if (!chats.session().currentUserId)
        co_return;                                          // signed out since then
    const milliseconds now = Clock::current().elapsed();
    if (chatId == m_lastChatId && now - m_lastOpening < 2s)
        co_return;                                          // the same click again
    m_lastChatId = chatId;
    m_lastOpening = now;
    const Turn life = turn(), session = chats.session().generation.current();
    if (chats.session().activeChatId == chatId) {
        write(chatId, std::exchange(m_wordsBefore, QString()));
        if (!m_screens.holdWork()) {
            m_navigator.dismissPopups();
            enter(chatId);
        }
        if (messageId)
            m_screens.showMessage(*messageId);
        co_return;
    }

    awaitChat(chatId);
    if (!chats.list().getChat(chatId)) {
        co_await waitAtMost(chats.list().loadChats(), 5s);
        if (!isWanted(life, session))
            co_return;
    }
    const ChatPtr chat = chats.list().getChat(chatId);
    if (!chat) {
        qInfo("🔔 Chat %lld still not found after loadChats — aborting", static_cast<long long>(chatId));
        giveBack(chatId);
        co_return;
    }
    m_providers.chatLog.add(u"NAV chatId=%1 \"%2\" lastMsg=%3"_s.arg(QString::number(chatId), chat->name.isNull() ? u"pm"_s : chat->name,
                                                                   QString::number(chat->lastMessage ? chat->lastMessage->id : 0)));
    if (!m_providers.security.isChatLocked(chatId))         // else its PIN is wanted, and at once
        co_await waitAtMost(chats.loader().loadMessages(chatId), 800ms);
    if (!isWanted(life, session))
        co_return;
    if (const ChatPtr latest = chats.list().getChat(chatId))
        show(*latest, messageId.value_or(0));
    else
        giveBack();                                         // it has been deleted
}

void NotificationTaps::show(const Chat &chat, qint64 messageId, bool isFromNotification)
{
    const bool isWriting = m_words.settle();
    m_life.next();
    open(chat, messageId, isFromNotification);
    if (isWriting)
        enter(chat.id);
}

void NotificationTaps::open(const Chat &chat, qint64 messageId, bool isFromNotification)
{
    if (m_screens.holdWork()) {                             // which waits below the page
        if (m_providers.chat.session().activeChatId == chat.id) {       // it may be the one that is being recorded for
            if (messageId != 0)
                m_screens.showMessage(messageId);
            return;
        }
        m_navigator.push(u"ChatPage"_s, {{u"record"_s, QVariant::fromValue(std::make_shared<const Chat>(chat))},
                                         {u"targetMessageId"_s, messageId}, {u"isFromNotification"_s, isFromNotification}});
        return;
    }
    m_navigator.closeAll();                                 // it would open below what is there
    emit m_providers.chat.openChatRequested(chat, messageId, isFromNotification);
}

QCoro::Task<> NotificationTaps::openChatWithUser(qint64 userId)
{
    ChatList &list = m_providers.chat.list();
    m_showWindow();
    if (!m_providers.chat.session().currentUserId)
        co_return;
    if (const ChatPtr known = list.getChatByUserId(userId)) {
        co_await openChat(known->id);
        co_return;
    }
    const Turn life = turn(), session = m_providers.chat.session().generation.current();
    const auto early = std::make_shared<QString>();
    m_words.begin([early](const QString &words) { *early = words; }, std::exchange(m_wordsBefore, QString()));
    const ChatPtr made = co_await list.createChat(userId);  // no list has it before something is written there
    if (made && session.isCurrent())
        write(made->id, *early);                            // another chat is wanted by now
    if (!isWanted(life, session))
        co_return;
    if (!made) {
        m_toast.show(m_texts.get<"couldNotOpenChat">(), {.isError = true});
        giveBack();
        co_return;
    }
    m_wordsBefore = m_words.take();
    awaitChat(made->id);
    show(*made);
}

QCoro::Task<> NotificationTaps::openStory(qint64 userId, std::optional<qint64> storyId)
{
    StoriesFeedProvider &feed = m_providers.stories.feed;
    m_showWindow();
    if (!m_providers.chat.session().currentUserId)
        co_return;
    const Turn life = turn(), session = m_providers.chat.session().generation.current();
    if (!feed.groupForUser(userId) || (storyId && !feed.story(*storyId)))
        co_await feed.refresh();
    if (!life.isCurrent() || !session.isCurrent() || !feed.groupForUser(userId))
        co_return;
    if (!m_screens.holdWork())
        m_navigator.dismissPopups();                        // other stories may be playing
    StoryViewer(m_providers, m_navigator, m_toast).openStoriesFor(userId, storyId.value_or(0));
}

QCoro::Task<> NotificationTaps::switchAccount(int slot, std::function<void()> then)
{
    constexpr int mostLooks = 25;
    const Turn life = turn();
    AccountSwitcher &switcher = m_providers.switcher;
    const auto isReady = [&] { return m_providers.auth.state() == AuthState::authenticated && !switcher.isSwitching(); };
    m_showWindow();
    if (m_providers.auth.state() == AuthState::authenticated)
        m_words.begin([](const QString &) {});              // here nobody inherits
    for (int looks = 0; looks < mostLooks && !isReady(); ++looks) {
        co_await sleepFor(200ms);
        if (!life.isCurrent())
            co_return;
    }
    if (const auto obstacle = switcher.blocker()) {
        const bool isInCall = obstacle == AccountSwitchOutcome::inCall;
        m_toast.show(isInCall ? fixedText<"endCallFirst">() : fixedText<"waitForSendingThenOpen">(), {.isError = true});
        giveBack();
        co_return;
    }
    if (m_screens.holdWork()) {
        m_toast.show(m_texts.get<"finishThenOpen">(), {.isError = true});
        giveBack();
        co_return;
    }
    m_navigator.closeAll();
    m_words.begin([](const QString &) {}, m_words.take());  // what has closed gave the keyboard to what lay below
    m_toast.dismiss();                                      // it may have waited for somebody to look, in this account
    AccountSwitchOutcome outcome = AccountSwitchOutcome::unavailable;
    try {
        outcome = co_await switcher.switchTo(slot);
    } catch (const std::exception &error) {
        qWarning("🔔 The clicked account can't be opened: %s", error.what());
    }
    if (!life.isCurrent())
        co_return;
    if (outcome != AccountSwitchOutcome::done) {
        giveBack();
        co_return;
    }
    m_lastChatId = 0;                                       // both accounts may be in the same chat
    co_await sleepFor(400ms);                               // its first screen comes
    if (!life.isCurrent())
        co_return;
    m_wordsBefore = m_words.take();
    then();
    m_wordsBefore.clear();
}
