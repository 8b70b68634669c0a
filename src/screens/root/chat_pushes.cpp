#include "chat_pushes.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/chat_services.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "screens/home/list/last_message.h"

using namespace Qt::StringLiterals;

ChatPushes::ChatPushes(ChatProvider &chats, const Texts &texts, PushPort &port) : m_chats(chats), m_texts(texts), m_port(port)
{
    chats.neighbours().messageArrived = [this](const Message &message) { tellOfMessage(message); };
    connect(&chats, &ChatProvider::ownMessageReaction, this, &ChatPushes::tellOfReaction);
}

void ChatPushes::hand(const PushMessage &push)
{
    if (m_port.onMessage)
        m_port.onMessage(push);
}

PushMessage ChatPushes::about(const Message &message, const Chat *chat, const QString &type) const
{
    PushMessage push;
    push.isCounted = true;
    push.data = {{u"type"_s, type}, {u"chat_id"_s, QString::number(message.chatId)}, {u"message_id"_s, QString::number(message.id)}};
    if (const auto me = m_chats.session().currentUserId)
        push.data.insert(u"recipient_id"_s, QString::number(*me));
    const bool isPersonal = !chat || chat->isPersonal();
    push.data.insert(u"title"_s, chat ? chat->displayNameFor(m_chats.session().currentUserId) : message.user ? message.user->name : u"KOLTA"_s);
    const User *other = chat && isPersonal ? chat->otherMember(m_chats.session().currentUserId) : nullptr;
    const QString avatar = !isPersonal ? chat->fullAvatarUrl() : other ? other->fullAvatarUrl() : message.user ? message.user->fullAvatarUrl() : QString();
    if (!avatar.isEmpty())
        push.data.insert(u"avatar_url"_s, avatar);
    return push;
}

void ChatPushes::tellOfMessage(const Message &message)
{
    if (message.isSystem())
        return;
    const ChatPtr chat = m_chats.list().getChat(message.chatId);
    PushMessage push = about(message, chat.get(), u"message"_s);
    push.data.insert(u"body"_s, lastMessagePreview(&message, chat.get(), m_texts));
    hand(push);
}

void ChatPushes::tellOfReaction(qint64 messageId, qint64 userId)
{
    const auto chatId = m_chats.messages().chatOfMessage(messageId);
    const MessagePtr message = chatId ? m_chats.messages().findLoadedMessage(*chatId, messageId) : m_chats.messages().findDistant(messageId);
    const ChatPtr chat = message ? m_chats.list().getChat(message->chatId) : nullptr;
    if (!message || (chat && chat->isMuted))
        return;
    const auto isTheirs = [&](const Reaction &reaction) { return reaction.userId == userId; };
    const auto reaction = std::find_if(message->reactions.rbegin(), message->reactions.rend(), isTheirs);
    if (reaction == message->reactions.rend())
        return;
    PushMessage push = about(*message, chat.get(), u"reaction"_s);
    const bool isNamed = chat && chat->isGroup() && !reaction->userName.isEmpty();
    push.data.insert(u"body"_s, isNamed ? reaction->userName + u": "_s + reaction->emoji : reaction->emoji);
    hand(push);
}
