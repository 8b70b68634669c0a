#include "chat_pushes.h"

#include "l10n/texts.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "screens/home/list/last_message.h"
#include "utils/background.h"
#include "utils/notification_log.h"
#include "utils/shown_name.h"

using namespace Qt::StringLiterals;

ChatPushes::ChatPushes(ChatProvider &chats, const Texts &texts, PushPort &port)
    : m_chats(chats), m_texts(texts), m_port(port), m_missed(chats)
{
    connect(&chats.notices(), &ChatNotices::messageArrived, this, &ChatPushes::tellOfMessage);
    connect(&m_missed, &MissedMessages::found, this, &ChatPushes::tellOfMessage);
    connect(&chats, &ChatProvider::ownMessageReaction, this, [this](qint64 messageId, qint64 userId) {
        inBackground(tellOfReaction(messageId, userId));
    });
    connect(&chats, &ChatProvider::messageChanged, this, &ChatPushes::followChange);
}

void ChatPushes::tellOfMessage(const Message &message)
{
    if (message.isSystem())
        logNoNotification(message.chatId, message.id, "it is a notice");
    else
        tell({message});
}

// The message may only be stored: after a break its chat needn't be loaded.
QCoro::Task<> ChatPushes::tellOfReaction(qint64 messageId, qint64 userId)
{
    const Turn life = m_life.current();
    const MessagePtr message = co_await m_chats.messages().findMessage(messageId);
    if (!life.isCurrent() || !message)
        co_return;
    const ChatPtr chat = m_chats.list().getChat(message->chatId);
    if (chat && chat->isMuted)
        logNoNotification(chat->id, messageId, "the chat is muted");
    else
        tell({*message, userId});
}

void ChatPushes::tell(const Told &told)
{
    const ChatPtr chat = m_chats.list().getChat(told.message.chatId);
    if (bodyOf(told, chat.get()).isNull())
        return;
    (told.reactorId ? m_reactions : m_told).insert(told.message.chatId, told);
    if (m_port.onMessage)
        m_port.onMessage(pushOf(told, chat.get()));
}

// It may have been edited, or the reaction taken back.
void ChatPushes::followChange(qint64 chatId, qint64 messageId, const ChatProvider::MessageChange &change)
{
    for (QHash<qint64, Told> *all : {&m_told, &m_reactions}) {
        const auto told = all->find(chatId);
        if (told == all->end() || told->message.id != messageId)
            continue;
        const ChatPtr chat = m_chats.list().getChat(chatId);
        const QString before = bodyOf(*told, chat.get());
        told->message = change(told->message);
        if (bodyOf(*told, chat.get()) != before)
            emit changed(pushOf(*told, chat.get()));
    }
}

PushMessage ChatPushes::pushOf(const Told &told, const Chat *chat) const
{
    const Message &message = told.message;
    PushMessage push;
    push.isCounted = true;
    push.data = {{u"type"_s, told.reactorId ? u"reaction"_s : u"message"_s}, {u"chat_id"_s, QString::number(message.chatId)},
                 {u"message_id"_s, QString::number(message.id)}};
    if (const auto me = m_chats.session().currentUserId)
        push.data.insert(u"recipient_id"_s, QString::number(*me));
    const bool isPersonal = !chat || chat->isPersonal();
    push.data.insert(u"title"_s, chat ? chat->displayNameFor(m_chats.session().currentUserId) : message.user ? message.user->name : u"KOLTA"_s);
    const User *other = chat && isPersonal ? chat->otherMember(m_chats.session().currentUserId) : nullptr;
    const QString avatar = !isPersonal ? chat->fullAvatarUrl() : other ? other->fullAvatarUrl() : message.user ? message.user->fullAvatarUrl() : QString();
    if (!avatar.isEmpty())
        push.data.insert(u"avatar_url"_s, avatar);
    if (const QString body = bodyOf(told, chat); !body.isNull())
        push.data.insert(u"body"_s, body);
    return push;
}

QString ChatPushes::bodyOf(const Told &told, const Chat *chat) const
{
    if (!told.reactorId)
        return u""_s + lastMessagePreview(&told.message, chat, m_chats.session().currentUserId, m_texts);
    const QList<Reaction> &reactions = told.message.reactions;
    const auto isTheirs = [&](const Reaction &reaction) { return reaction.userId == told.reactorId; };
    const auto reaction = std::find_if(reactions.rbegin(), reactions.rend(), isTheirs);
    if (reaction == reactions.rend())
        return {};
    const QString emoji = shownName(reaction->emoji);       // another program may have sent any text for one
    const bool isNamed = chat && chat->isGroup() && !reaction->userName.isEmpty();
    return isNamed ? m_texts.get<"reactionNoticeInGroup">().arg(reaction->userName, emoji) : m_texts.get<"reactionNotice">().arg(emoji);
}
