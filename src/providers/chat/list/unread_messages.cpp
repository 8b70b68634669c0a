#include "unread_messages.h"

int UnreadMessages::count(qint64 chatId) const
{
    const auto chat = m_chats.constFind(chatId);
    return chat == m_chats.cend() ? 0 : chat->counted + int(chat->since.size());
}

bool UnreadMessages::add(qint64 chatId, qint64 messageId, int now)
{
    Chat &chat = m_chats[chatId];
    chat.heardUpTo = std::max(chat.heardUpTo, messageId);
    if (messageId <= std::max(chat.countedUpTo, chat.readUpTo) || chat.since.contains(messageId))
        return false;
    chat.since.insert(messageId, now);
    return true;
}

// Of those that an answer has counted only the newest is unread for sure.
bool UnreadMessages::isNews(qint64 chatId, qint64 messageId) const
{
    const Chat chat = m_chats.value(chatId);
    const bool isUnread = chat.counted > 0 && messageId == chat.countedUpTo && messageId > chat.readUpTo && chat.readThere < 0;
    return isUnread && messageId > chat.heardUpTo;
}

void UnreadMessages::noteReadThere(qint64 chatId, int now)
{
    Chat &chat = m_chats[chatId];
    chat.lessSince = chat.readThere = now;
}

void UnreadMessages::readAll(qint64 chatId, qint64 upTo, int now)
{
    read(chatId, upTo, now);
    Chat &chat = m_chats[chatId];
    chat.counted = 0;
    chat.since.clear();
}

bool UnreadMessages::take(qint64 chatId, const Count &count)
{
    Chat &chat = m_chats[chatId];
    if (count.asked < chat.asked)                           // a later answer was quicker
        return true;
    chat.asked = count.asked;
    if (count.asked > chat.readThere)
        chat.readThere = -1;
    chat.since.removeIf([&count](const auto &message) { return message.key() <= count.upTo || message.value() < count.asked; });
    chat.countedUpTo = count.upTo;
    chat.readUpTo = std::max(chat.readUpTo, count.readUpTo);
    chat.counted = count.upTo > 0 && count.upTo <= chat.readUpTo ? 0 : count.unread;
    return chat.counted == 0 || chat.lessSince < count.asked;
}

bool UnreadMessages::read(qint64 chatId, qint64 upTo, int now)
{
    Chat &chat = m_chats[chatId];
    chat.lessSince = now;
    chat.readUpTo = std::max(chat.readUpTo, upTo);
    chat.since.removeIf([upTo](const auto &message) { return message.key() <= upTo; });
    if (chat.countedUpTo <= upTo)
        chat.counted = 0;
    return chat.counted == 0;
}

bool UnreadMessages::remove(qint64 chatId, qint64 messageId, int now)
{
    Chat &chat = m_chats[chatId];
    chat.lessSince = now;
    return chat.since.remove(messageId) || chat.counted == 0 || messageId > chat.countedUpTo;
}
