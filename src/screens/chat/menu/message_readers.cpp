/*
 * Fetches who has read a message and turns the answer into rows for the view. MessageReaders::load
 * empties the old state, waits for the service and fills it again, with a signal after each step;
 * title, all and first only read what it left.
 */
#include "message_readers.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/reaction_state.h"
#include "texts/interface_text.h"
#include "utils/clock.h"
#include "utils/time_text.h"

using namespace std::chrono_literals;

namespace {

QString timeText(const QDateTime &readAt, const QDateTime &now)
{
    const std::chrono::milliseconds ago(readAt.msecsTo(now));
    // A time ahead of this clock gives a negative span and counts as just now. 90 seconds are
    // floored to 1 minute; 5 hours show the time alone, even across midnight.
    if (ago < 1min)
        return fixedText<"readJustNow">();
    if (ago < 1h)
        return fixedText<"readMinutesAgo">().arg(std::chrono::floor<std::chrono::minutes>(ago).count());
    const QString time = time_text::hourAndMinute(readAt);
    return ago < 24h ? time : readAt.toLocalTime().toString(QStringLiteral("d.MM ")) + time;
}

QString avatarUrlOf(const QString &avatar)
{
    User user;
    user.avatar = avatar;
    return user.fullAvatarUrl();
}

} // namespace

QList<MessageReader> MessageReader::of(const ReadReceiptInfo &info, const QList<User> &members, qint64 authorId, const QDateTime &now)
{
    QList<MessageReader> all;
    // A receipt without a time is treated as read now.
    for (const ReadReceipt &receipt : info.reads)
        all.append({receipt.userName, avatarUrlOf(receipt.userAvatar), true, timeText(receipt.readAt.value_or(now), now)});
    for (const User &member : members) {
        const auto isTheirs = [&](const ReadReceipt &receipt) { return receipt.userId == member.id; };
        // The author isn't listed as someone who has yet to read their own message.
        if (member.id != authorId && std::none_of(info.reads.begin(), info.reads.end(), isTheirs))
            all.append({member.name, member.fullAvatarUrl(), false, fixedText<"notRead">()});
    }
    return all;
}

QCoro::Task<> MessageReaders::load(qint64 chatId, qint64 messageId)
{
    const Turn turn = m_turns.next();
    m_info.reset();
    m_readers.clear();
    emit changed();
    const ReadReceiptInfo info = co_await m_chats.reactions().getMessageReads(chatId, messageId);
    // Another load has begun meanwhile and owns the fields now.
    if (!turn.isCurrent())
        co_return;
    const ChatPtr chat = m_chats.list().getChat(chatId);
    m_info = info;
    // The current user is passed as the author, since the menu offers the readers only for one's
    // own messages. Without the chat, only those who have read it are listed.
    m_readers = MessageReader::of(info, chat ? chat->members : QList<User>(), m_chats.session().currentUserId.value_or(0), Clock::current().now());
    emit changed();
}

QString MessageReaders::title() const
{
    return m_info ? fixedText<"readBy">().arg(m_info->readCount).arg(m_info->totalMembers) : fixedText<"readBySomebody">();
}

QVariantList MessageReaders::all() const
{
    QVariantList list;
    for (const MessageReader &reader : m_readers)
        list.append(QVariant::fromValue(reader));
    return list;
}

QVariantList MessageReaders::first() const
{
    QVariantList list;
    for (const MessageReader &reader : m_readers) {
        if (reader.hasRead && list.size() < 4)
            list.append(QVariant::fromValue(reader));
    }
    return list;
}
