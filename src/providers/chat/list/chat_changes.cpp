#include "chat_changes.h"

#include "preview_order.h"

#include <tuple>

namespace {

// The last message and the unread count have rules of their own.
constexpr std::tuple fields{
    &Chat::name,       &Chat::avatar,    &Chat::description,        &Chat::members,       &Chat::membersCount,
    &Chat::isMuted,    &Chat::isBlocked, &Chat::contactStatus,      &Chat::myRole,        &Chat::isPublic,
    &Chat::creatorId,  &Chat::isMutedInGroup, &Chat::pendingJoinRequests, &Chat::unseenReactionsCount,
};

template<typename Visit>
void forEachField(Visit visit)
{
    std::apply([&visit](auto... field) {
        qsizetype place = 0;
        (visit(field, place++), ...);
    }, fields);
}

} // namespace

void ChatChanges::note(const Chat &before, const Chat &after, int asked)
{
    Times &times = m_chats[after.id];
    times.fields.resize(std::tuple_size_v<decltype(fields)>);
    forEachField([&](auto field, qsizetype place) {
        if (before.*field != after.*field)
            times.fields[place] = std::max(times.fields[place], asked);
    });
    if (before.lastMessage == after.lastMessage)
        return;
    times.preview = std::max(times.preview, asked);
    if (before.lastMessage && (!after.lastMessage || isAhead(*before.lastMessage, *after.lastMessage))) {
        times.loss = asked;
        times.lostId = before.lastMessage->id;
    }
}

bool ChatChanges::hasLost(qint64 chatId, qint64 messageId, int asked) const
{
    const Times times = m_chats.value(chatId);
    return times.loss >= asked && messageId == times.lostId;
}

void ChatChanges::keepNewer(Chat &answer, const Chat &local, int asked) const
{
    const Times times = m_chats.value(answer.id);
    forEachField([&](auto field, qsizetype place) {
        if (times.fields.value(place) >= asked)
            answer.*field = local.*field;
    });
}
