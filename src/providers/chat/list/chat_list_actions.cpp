// What a user does to whole chats.

#include "chat_list.h"
#include "chat_changes.h"
#include "chat_loader.h"
#include "database/database_service.h"
#include "providers/chat/chat_ends.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/file_types.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/sending/unsent_changes.h"
#include "read_marks.h"
#include "services/chat/chat_service.h"
#include "services/sync/outbox_service.h"
#include "services/sync/outbox_worker.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

QCoro::Task<> ChatList::hideChat(qint64 chatId)
{
    m_marks.hide(chatId);
    m_parts.notify();
    co_return;
}

void ChatList::unhideChat(qint64 chatId)
{
    m_marks.unhide(chatId);
    m_parts.notify();
}

void ChatList::markVoiceBlocked(qint64 chatId)
{
    if (m_marks.setVoiceBlocked({chatId}))
        m_parts.notify();
}

QCoro::Task<> ChatList::toggleMute(qint64 chatId)
{
    const ChatPtr chat = getChat(chatId);
    if (!chat || m_mutesUnderWay.contains(chatId))
        co_return;
    const Turn session = m_parts.session.generation.current();
    const bool wasMuted = chat->isMuted;
    const auto setMuted = [this, chatId](bool isMuted) {
        patchChat(chatId, [isMuted](Chat chat) {
            chat.isMuted = isMuted;
            return chat;
        });
        m_parts.notify();
    };
    m_mutesUnderWay.insert(chatId);
    setMuted(!wasMuted);
    bool isDone = false;
    try {
        co_await m_parts.services.chats.toggleMute(chatId);
        isDone = true;
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] toggleMute error:" << error.what();
    }
    if (!session.isCurrent())
        co_return;
    m_mutesUnderWay.remove(chatId);
    if (!isDone) {
        setMuted(wasMuted);
        m_parts.chatLoader.askAbout(chatId);        // only the answer may have been lost
    } else if (const ChatPtr muted = getChat(chatId)) {
        m_parts.changes.note(*chat, *muted, m_parts.changes.now());     // the service knows since this moment only
    }
}

QCoro::Task<bool> ChatList::clearChat(qint64 chatId, bool forAll)
{
    const Turn session = m_parts.session.generation.current();
    const qint64 newestId = m_parts.reads.markAllRead(chatId);
    m_parts.reads.cancelNotificationsOf(chatId);
    m_parts.reactions.forgetUnseen(chatId);
    const ChatServices &services = m_parts.services;
    m_parts.fileTypes.forgetChat(chatId);
    const MessageList unsent = m_parts.messages.temporaryMessages(chatId);
    m_parts.messages.clearChat(chatId);
    m_parts.unsent.withdrawAll(chatId, unsent);
    patchChat(chatId, [](Chat chat) {
        chat.lastMessage.reset();
        chat.unseenReactionsCount = 0;
        return chat;
    });
    services.database.deleteMessagesForChat(chatId);
    m_parts.messages.bumpMessageVersion(chatId);
    m_parts.notify();

    if (m_parts.sender.isOutboxOpen()) {
        try {
            co_await services.outbox.enqueueClearChat(chatId, forAll, newestId);
            services.worker.tick();
            DebugLogService::v2(u"clearChat(v2): chat=%1 forAll=%2"_s.arg(chatId).arg(forAll ? u"true"_s : u"false"_s));
            co_return true;
        } catch (const std::exception &error) {
            DebugLogService::v2(u"clearChat(v2) enqueue failed: %1 — fallback to v1"_s.arg(QString::fromUtf8(error.what())),
                                true);
        }
        if (!session.isCurrent())
            co_return false;
    }
    try {
        co_await services.chats.clearChat(chatId, forAll);
        co_return true;
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] clearChat error:" << error.what();
    }
    bool isDone = false;                        // only the answer may have been lost
    try {
        if (session.isCurrent() && newestId > 0)
            isDone = co_await m_parts.loader.isClearedThere(chatId, newestId);
    } catch (const std::exception &error) {
        qInfo() << "[ChatProvider] whether the chat is cleared is unknown:" << error.what();
    }
    if (session.isCurrent() && !isDone) {
        m_parts.loader.undoClear(chatId);
        emit m_parts.provider.clearFailed(chatId);
    }
    co_return isDone;
}

QCoro::Task<bool> ChatList::deleteChat(qint64 chatId, bool forAll)
{
    const Turn session = m_parts.session.generation.current();
    if (const ChatPtr chat = getChat(chatId); chat && chat->isGroup()) {
        auto deletion = m_parts.groups.deleteGroupChat(chatId);
        const GroupActions::Outcome outcome = co_await deletion;
        co_return outcome == GroupActions::Outcome::Done;
    }
    try {
        co_await m_parts.services.chats.deleteChat(chatId, forAll);
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] deleteChat error:" << error.what();
        co_return false;
    }
    if (!session.isCurrent())
        co_return true;
    m_parts.ends.end(chatId, ChatEnds::DeletedHere);
    co_return true;
}

QCoro::Task<ChatPtr> ChatList::createChat(qint64 userId)
{
    const Turn session = m_parts.session.generation.current();
    const int asked = m_parts.changes.ask();
    std::optional<Chat> chat;
    try {
        chat = co_await m_parts.services.chats.createChat(userId);
    } catch (const std::exception &error) {
        qWarning() << "Create chat error:" << error.what();
    }
    if (!session.isCurrent())
        co_return ChatPtr();
    if (chat) {
        m_parts.ends.noteListed(chat->id);
        takeBlock(*chat, asked);
        if (chat->lastMessage)
            insertChat(*chat);
        m_parts.services.socket.subscribeToChat(chat->id);
    }
    m_parts.notify();
    if (!chat)
        co_return ChatPtr();
    const ChatPtr listed = getChat(chat->id);
    co_return listed ? listed : std::make_shared<const Chat>(*chat);
}

QCoro::Task<ChatPtr> ChatList::getOrCreateSelfChat(bool silent)
{
    const auto me = m_parts.session.currentUserId;
    if (!me)
        co_return ChatPtr();
    identifySelfChat();
    if (const ChatPtr known = selfChat())
        co_return known;
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> chat;
    try {
        chat = co_await m_parts.services.chats.createChat(*me);
    } catch (const std::exception &error) {
        qWarning() << "Self chat error:" << error.what();
    }
    if (!chat || !session.isCurrent())
        co_return ChatPtr();
    insertChat(*chat);
    m_parts.services.socket.subscribeToChat(chat->id);
    if (!silent)
        m_parts.notify();
    co_return selfChat();
}
