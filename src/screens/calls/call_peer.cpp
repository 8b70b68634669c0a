#include "call_peer.h"

namespace {

User knownUser(qint64 userId, const CallPeer::Acquaintance &known)
{
    const User *first = nullptr;
    for (const auto &chat : known.chats) {
        const auto member = std::ranges::find(chat->members, userId, &User::id);
        if (member == chat->members.end())
            continue;
        if (chat->isPersonal())
            return *member;
        if (!first)
            first = &*member;
    }
    return first ? *first : User();
}

CallPeer peerOf(const User &party, const CallPeer::Acquaintance &known)
{
    const QString avatar = party.fullAvatarUrl();
    const User fromChats = party.name.isEmpty() || avatar.isEmpty() ? knownUser(party.id, known) : User();
    return {party.id, known.displayName(party.id, party.name.isEmpty() ? fromChats.name : party.name),
            avatar.isEmpty() ? fromChats.fullAvatarUrl() : avatar};
}

} // namespace

const User &peerUser(const Call &call, qint64 myId)
{
    const bool isMine = call.caller.id == myId;
    const User &candidate = isMine ? call.callee : call.caller;
    const User &other = isMine ? call.caller : call.callee;
    return candidate.name.isEmpty() && !other.name.isEmpty() && other.id != myId ? other : candidate;
}

CallPeer CallPeer::of(const Call &call, const Acquaintance &known)
{
    return peerOf(peerUser(call, known.myId), known);
}

CallPeer CallPeer::forUser(qint64 userId, const Acquaintance &known)
{
    User party;
    party.id = userId;
    return peerOf(party, known);
}
