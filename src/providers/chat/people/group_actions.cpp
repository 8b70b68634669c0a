/*
 * Carries out group actions on the service and repeats them in the chat list once they are known
 * to be done. When a request fails in a way that leaves its effect open, outcomeOf reads the group
 * again and lets a judge, a lambda of the calling method, compare it with what was wanted. Most
 * actions get there through ask; updating and the avatar upload call outcomeOf themselves, since
 * they need the value a request returns. A group being created has no id to read, so
 * createGroupChat searches the chats with find. Turns of the session keep late replies out of
 * another session's list.
 */
#include "group_actions.h"

#include "accepted_request.h"
#include "providers/chat/chat_ends.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_loader.h"
#include "services/chat/chat_service.h"
#include "services/groups/group_service.h"
#include "services/transport/refusal.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"

using namespace Qt::Literals::StringLiterals;

namespace {

// The pointer leads into group.members, so it holds only as long as the group lives and its
// members stay unchanged. Null means that the user isn't among them.
const User *memberOf(const Chat &group, qint64 userId)
{
    const auto found = std::ranges::find(group.members, userId, &User::id);
    return found == group.members.end() ? nullptr : &*found;
}

} // namespace

QCoro::Task<GroupActions::Outcome> GroupActions::ask(const char *action, qint64 chatId, QCoro::Task<> request, Judge judge)
{
    std::exception_ptr failure;
    const Turn session = m_parts.session.generation.current();
    try {
        co_await request;
    } catch (const std::exception &error) {
        logRefusal(action, error);
        // Kept for later because co_await isn't allowed inside a catch block, and judging the
        // failure needs one.
        failure = std::current_exception();
    }
    // After a change of session the result is Unknown even if the request succeeded, so callers
    // change nothing in the new list.
    if (!session.isCurrent())
        co_return Outcome::Unknown;
    if (!failure)
        co_return Outcome::Done;
    co_return co_await outcomeOf(failure, chatId, judge);
}

QCoro::Task<GroupActions::Outcome> GroupActions::outcomeOf(std::exception_ptr failure, qint64 chatId, Judge judge)
{
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> group;
    const bool mayBeGone = refusalStatus(failure) == 404;          // the group, or who it was about
    // A failure that can't have had an effect is Refused without another request. A 404 is looked
    // into as well: leaving a group that is already gone fails with it, and yet what was wanted is
    // so.
    if (!mayBeDone(failure) && !mayBeGone)
        co_return Outcome::Refused;
    try {
        group = co_await m_parts.services.chats.getChatInfo(chatId);
    } catch (const std::exception &error) {
        const std::optional<int> status = refusalStatus(std::current_exception());
        // With 403 or 404 the group stays empty, which tells the judge that it is gone for this
        // user. Other errors say nothing about the group, so the outcome stays open.
        if (status != 403 && status != 404) {
            logRefusal("reading the group", error);
            co_return Outcome::Unknown;
        }
    }
    // A group that can still be read but has removed this user counts as gone too.
    if (group && group->isRemovedFromGroup)
        group.reset();
    // The judge gets a pointer to a local copy, or null for a group that is gone. What it wants to
    // keep it must copy, as updateGroupChat does.
    co_return session.isCurrent() ? judge(group ? &*group : nullptr) : Outcome::Unknown;
}

QCoro::Task<Chat> GroupActions::createGroupChat(QString name, QList<qint64> userIds, std::shared_ptr<LostGroup> lost)
{
    const Turn session = m_parts.session.generation.current();
    // A name in lost means that an earlier attempt ended in doubt. Its group is looked for first,
    // as creating at once could leave two groups.
    if (!lost->name.isNull()) {
        auto search = find(*lost);
        std::optional<Chat> found = co_await search;
        // The name may have been edited between the attempts. If "Trip" was lost and "Trip 2" is
        // asked for now, the group found is renamed; unless that is Done, it is returned as
        // "Trip".
        if (found && found->name != name) {
            const GroupChange renaming{.name = name};
            auto renamed = updateGroupChat(found->id, renaming);
            const Outcome outcome = co_await renamed;
            found->name = outcome == Outcome::Done ? name : found->name;
        }
        if (found)
            co_return Chat(*found);
    }
    QStringList ids;
    for (const qint64 userId : userIds)
        ids.append(QString::number(userId));
    logChat(u"createGroupChat: name=\"%1\", userIds=[%2]"_s.arg(name, ids.join(", "_L1)));
    LostGroup asked{name, userIds, {}};
    // Must be gathered before the request: a chat that is listed by now can't be the group about
    // to be created.
    for (const ChatPtr &chat : m_parts.list.table().rows())
        asked.chatsBefore.insert(chat->id);
    std::exception_ptr failure;
    try {
        const Chat chat = co_await m_parts.services.groups.createGroupChat(name, userIds);
        logChat(u"createGroupChat OK: chatId=%1"_s.arg(chat.id));
        // The group exists either way and is returned, but it enters the list only in the session
        // that asked for it.
        if (session.isCurrent())
            enlist(chat);
        co_return Chat(chat);
    } catch (const std::exception &error) {
        DebugLogService::error("createGroupChat: "_L1 + QString::fromUtf8(error.what()));
        failure = std::current_exception();
    }
    // lost is filled before the search, so that the next attempt looks again if this search throws
    // or finds nothing.
    if (session.isCurrent() && mayBeDone(failure)) {
        *lost = asked;
        auto search = find(asked);
        const std::optional<Chat> found = co_await search;
        if (found)
            co_return Chat(*found);
    }
    // Unlike the actions that answer with an Outcome, this one passes the first failure on to the
    // caller.
    std::rethrow_exception(failure);
}

QCoro::Task<std::optional<Chat>> GroupActions::find(LostGroup lost)
{
    const Turn session = m_parts.session.generation.current();
    const QList<Chat> chats = co_await m_parts.services.chats.getChats();
    // An empty answer would mean that no such group exists, and createGroupChat would go on to
    // create one in the new session.
    if (!session.isCurrent())
        throw AccountSwitchedException();
    // One that is older may bear the same name, and be unheard of here: that has other members, or messages.
    const auto isExpected = [&](const User &member) { return m_parts.session.isMe(member.id) || lost.userIds.contains(member.id); };
    // With users 5 and 6 asked for, a new group of that name owned by this user fits with 5 alone,
    // since missing members don't count against it. A member 9 rules it out, and so does a last
    // message that isn't a system one.
    const auto isIt = [&](const Chat &chat) {
        return chat.isGroup() && chat.name == lost.name && chat.isOwner(m_parts.session.currentUserId) && !lost.chatsBefore.contains(chat.id)
            && (!chat.lastMessage || chat.lastMessage->isSystem()) && std::ranges::all_of(chat.members, isExpected);
    };
    const auto found = std::ranges::find_if(chats, isIt);
    if (found == chats.end())
        co_return std::nullopt;
    enlist(*found);
    co_return std::optional(*found);
}

void GroupActions::enlist(const Chat &chat)
{
    m_parts.list.insertChat(chat);
    m_parts.services.socket.subscribeToChat(chat.id);
    m_parts.notify();
}

QCoro::Task<GroupActions::Outcome> GroupActions::addGroupMembers(qint64 chatId, QList<qint64> userIds)
{
    const auto judge = [userIds](const Chat *group) {
        const auto isIn = [group](qint64 userId) { return group && memberOf(*group, userId); };
        if (std::ranges::all_of(userIds, isIn))
            return Outcome::Done;
        // Absence proves something only in a complete list. With 50 members of 200 at hand, a user
        // who isn't there may still have been added, so the outcome is Unknown; it is also Unknown
        // when only some of the users are in.
        const bool isWhole = group && group->members.size() >= group->membersCount.value_or(0);     // a large one comes without some
        return isWhole && std::ranges::none_of(userIds, isIn) ? Outcome::Refused : Outcome::Unknown;
    };
    auto added = ask("addGroupMembers", chatId, m_parts.services.groups.addMembers(chatId, userIds), judge);
    const Outcome outcome = co_await added;
    if (outcome == Outcome::Done)
        co_await m_parts.chatLoader.refreshChatInfo(chatId);
    co_return outcome;
}

// The service only flips: asked again, it would undo what it has done.
QCoro::Task<GroupActions::Outcome> GroupActions::toggleGroupMemberMute(qint64 chatId, qint64 userId)
{
    // Read before the request goes out, because the judge can recognise a flip only by comparing
    // with the state before it.
    const ChatPtr before = m_parts.list.getChat(chatId);
    const auto judge = [before, userId](const Chat *group) {
        const User *then = before ? memberOf(*before, userId) : nullptr;
        const User *now = group ? memberOf(*group, userId) : nullptr;
        // Without the member's earlier state or the group of now there is nothing to compare, and
        // a guess could lead to a second flip.
        if (!then || !group)
            return Outcome::Unknown;
        return now && now->isMutedInGroup() != then->isMutedInGroup() ? Outcome::Done : Outcome::Refused;
    };
    auto toggled = ask("toggleGroupMemberMute", chatId, m_parts.services.groups.toggleMemberMute(chatId, userId), judge);
    const Outcome outcome = co_await toggled;
    if (outcome == Outcome::Done)
        co_await m_parts.chatLoader.refreshChatInfo(chatId);
    co_return outcome;
}

QCoro::Task<GroupActions::Outcome> GroupActions::removeGroupMember(qint64 chatId, qint64 userId)
{
    const auto judge = [userId](const Chat *group) {
        // A group that is gone for this user doesn't tell whether the other member was removed.
        if (!group)
            return Outcome::Unknown;
        return memberOf(*group, userId) ? Outcome::Refused : Outcome::Done;
    };
    auto removed = ask("removeGroupMember", chatId, m_parts.services.groups.removeMember(chatId, userId), judge);
    const Outcome outcome = co_await removed;
    if (outcome != Outcome::Done)
        co_return outcome;
    const bool isListed = m_parts.list.patchChat(chatId, [userId](Chat chat) {
        const qsizetype removed = chat.members.removeIf([userId](const User &member) { return member.id == userId; });
        // With 50 members listed out of 200, removing a listed one leaves 49 and a count of 199.
        // Where the count is unknown, 0 - 1 gives -1, and the 49 that are listed win.
        const qsizetype left = chat.membersCount.value_or(0) - removed;         // a large group comes without some of them
        chat.membersCount = int(std::max(left, chat.members.size()));
        return chat;
    });
    if (isListed)
        m_parts.notify();
    co_return outcome;
}

QCoro::Task<GroupActions::Outcome> GroupActions::updateGroupChat(qint64 chatId, GroupChange change)
{
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> updated;
    std::exception_ptr failure;
    try {
        GroupService::GroupChange request{change.name, change.description, change.isPublic};
        updated = co_await m_parts.services.groups.updateGroupChat(chatId, request);
    } catch (const std::exception &error) {
        logRefusal("updateGroupChat", error);
        failure = std::current_exception();
    }
    if (!session.isCurrent())
        co_return Outcome::Unknown;
    if (failure) {
        const Judge judge = [&](const Chat *group) {
            if (!group)
                return Outcome::Unknown;
            // Takes the place of the reply that never came, so the patch below works the same
            // after a failure that turned out to be done.
            updated = *group;
            // A field that wasn't to be changed is compared with itself and so always fits. If
            // only the name was given, the name alone decides.
            const bool isChanged = change.name.value_or(group->name) == group->name
                                   && change.description.value_or(group->description) == group->description
                                   && change.isPublic.value_or(group->isPublic) == group->isPublic;
            return isChanged ? Outcome::Done : Outcome::Refused;
        };
        const Outcome outcome = co_await outcomeOf(failure, chatId, judge);
        if (outcome != Outcome::Done)
            co_return outcome;
    }
    // updated is set on each way here: by the reply, or by the judge before it answers Done.
    m_parts.list.patchChat(chatId, [&](Chat chat) {
        // A null string means that the service didn't tell, and the listed value stays.
        if (!updated->name.isNull())
            chat.name = updated->name;
        if (!updated->description.isNull())
            chat.description = updated->description;
        else if (change.description)            // the service has none where it is empty
            chat.description = *change.description;
        if (!updated->avatar.isNull())
            chat.avatar = updated->avatar;
        // Taken from what was asked for, not from the reply; without a wish the listed value
        // stays.
        chat.isPublic = change.isPublic.value_or(chat.isPublic);
        return chat;
    });
    m_parts.notify();
    co_return Outcome::Done;
}

QCoro::Task<QString> GroupActions::uploadGroupAvatar(qint64 chatId, QString path)
{
    const Turn session = m_parts.session.generation.current();
    const ChatPtr before = m_parts.list.getChat(chatId);
    QString url;
    std::exception_ptr failure;
    logChat(u"uploadGroupAvatar: chatId=%1, file=%2"_s.arg(QString::number(chatId), path));
    try {
        url = co_await m_parts.services.groups.uploadGroupAvatar(chatId, path);
        logChat("uploadGroupAvatar result: "_L1 + url);
    } catch (const std::exception &error) {
        logRefusal("uploadGroupAvatar", error);
        failure = std::current_exception();
    }
    if (failure && session.isCurrent()) {
        const Judge judge = [&](const Chat *group) {
            // A picture that differs from the one before the upload is taken as the uploaded one.
            // Without a listed chat to compare with, the upload counts as refused.
            if (!group || !before || group->avatar == before->avatar)
                return Outcome::Refused;
            url = group->avatar;
            return Outcome::Done;
        };
        // The outcome itself isn't needed: the judge sets url only when it answers Done, and
        // otherwise url stays null.
        co_await outcomeOf(failure, chatId, judge);
    }
    // After a change of session the address is still returned, but the new list isn't touched.
    if (url.isNull() || !session.isCurrent())
        co_return QString(url);
    const bool isListed = m_parts.list.patchChat(chatId, [&url](Chat chat) {
        chat.avatar = url;
        return chat;
    });
    if (isListed)
        m_parts.notify();
    co_return QString(url);
}

// Shared by deleting and leaving, where a group that is gone is the success and one that can still
// be read the refusal. The leaving mark is set before the first wait and taken back whatever the
// outcome, unless the session has changed and the marks belong to another one.
QCoro::Task<GroupActions::Outcome> GroupActions::part(const char *action, qint64 chatId, QCoro::Task<> request)
{
    const Turn session = m_parts.session.generation.current();
    const auto judge = [](const Chat *group) { return group ? Outcome::Refused : Outcome::Done; };
    m_parts.ends.noteLeaving(chatId, true);
    auto parted = ask(action, chatId, std::move(request), judge);
    const Outcome outcome = co_await parted;
    if (session.isCurrent())
        m_parts.ends.noteLeaving(chatId, false);
    co_return outcome;
}

QCoro::Task<GroupActions::Outcome> GroupActions::deleteGroupChat(qint64 chatId)
{
    auto parted = part("deleteGroupChat", chatId, m_parts.services.chats.deleteChat(chatId));
    const Outcome outcome = co_await parted;
    // Comes after part has taken the leaving mark back. When the outcome is Refused or Unknown,
    // the chat stays listed.
    if (outcome == Outcome::Done)
        m_parts.ends.end(chatId, ChatEnds::DeletedHere);
    co_return outcome;
}

QCoro::Task<GroupActions::Outcome> GroupActions::leaveGroup(qint64 chatId)
{
    auto parted = part("leaveGroup", chatId, m_parts.services.groups.leaveGroup(chatId));
    const Outcome outcome = co_await parted;
    if (outcome == Outcome::Done)
        m_parts.ends.end(chatId, ChatEnds::LeftHere);
    co_return outcome;
}

void GroupActions::decrementJoinRequests(qint64 chatId)
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    // Keeps the count from falling below zero: 1 becomes 0, and at 0 nothing is patched or
    // announced.
    if (!chat || chat->pendingJoinRequests < 1)
        return;
    m_parts.list.patchChat(chatId, [](Chat chat) {
        --chat.pendingJoinRequests;
        return chat;
    });
    m_parts.notify();
}
