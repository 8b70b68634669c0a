/*
 * Carries out what the user does to one member, starting from the MemberLook on the screen.
 * Changes of role, history and blocking share moderate(), which awaits the request and, where an
 * error leaves the outcome open, looks at the group itself. Muting and removal go through
 * GroupActions and report its Outcome. Notices are made before the first wait, because the page
 * may be gone when the answer comes.
 */
#include "member_actions.h"

#include "providers/calls/call_settings_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/group_actions.h"
#include "providers/session_providers.h"
#include "screens/chat/links/chat_door.h"
#include "screens/groups/group_notices.h"
#include "screens/profile/card/card_subject.h"
#include "services/groups/group_service.h"
#include "services/transport/refusal.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

// Both are defined here because the header only declares ChatDoor, and the unique_ptr needs the
// whole type to destroy it.
MemberActions::MemberActions() = default;
MemberActions::~MemberActions() = default;

// The look may be older than the group, so the member is sought again by id. The result is a copy
// and doesn't depend on the record of the group staying alive.
std::optional<User> MemberActions::find(const MemberLook &member) const
{
    const ChatPtr chat = group();
    const auto found = std::ranges::find(chat->members, member.id, &User::id);
    return found == chat->members.end() ? std::nullopt : std::optional(*found);
}

MemberRights MemberActions::rightsOver(const MemberLook &member) const
{
    const MemberViewer viewer{.id = providers().chat.session().currentUserId,
                              .makesAudioCalls = providers().calls.settings.settings().audioEnabled};
    const std::optional<User> user = find(member);
    // Somebody who has left the group in the meantime leaves the viewer no rights over them.
    return user ? MemberRights::of(viewer, *group(), *user) : MemberRights();
}

void MemberActions::showProfile(const MemberLook &member)
{
    if (const std::optional<User> user = find(member))
        showUserProfileModal(qmlEngine(this), {.user = *user, .contactStatus = user->contactStatus});
}

void MemberActions::write(const MemberLook &member)
{
    // The door is a member so that it outlives this call. A second call destroys the first door
    // and its connection with it, so only the latest can still open a page.
    m_door = std::make_unique<ChatDoor>(providers(), *engineObject<AppToast>(qmlEngine(this)), texts());
    connect(m_door.get(), &ChatDoor::opened, this, [this](const Chat &chat) {
        const QVariant record = QVariant::fromValue(std::make_shared<const Chat>(chat));
        engineObject<Navigator>(qmlEngine(this))->push(u"ChatPage"_s, {{u"record"_s, record}});
    });
    // Asked last, so that the signal is connected however soon it comes.
    m_door->openWith(member.id);
}

// The service only flips: where another administrator was quicker, or it has been asked already, asking would undo what the user wants.
void MemberActions::toggleMute(const MemberLook &member)
{
    const std::optional<User> user = find(member);
    // If the look still says unmuted while the record already says muted, the two differ and
    // nothing is sent.
    if (user && user->isMutedInGroup() == member.isMuted && !m_beingFlipped.contains(member.id))
        inBackground(flipMute(member.id));
}

QCoro::Task<> MemberActions::flipMute(qint64 userId)
{
    const Turn life = m_life.current();
    const GroupNotices notices(*this);
    // Noted before the wait, so that a second press during the request finds it.
    m_beingFlipped.insert(userId);
    const GroupActions::Outcome outcome = co_await actions().toggleGroupMemberMute(chatId(), userId);
    notices.tell(outcome);
    // The outcome is told in any case, but m_beingFlipped belongs to this object and is touched
    // only while the turn lasts.
    if (!life.isCurrent())
        co_return;
    m_beingFlipped.remove(userId);
    co_await reread();
}

void MemberActions::toggleAdmin(const MemberLook &member)
{
    const MemberRole role = member.isAdmin ? MemberRole::member : MemberRole::admin;
    const QString done = member.isAdmin ? fixedText<"memberDemoted">() : fixedText<"memberPromoted">();
    // A member without a role counts as a plain one. Somebody who is gone has got no role, so the
    // change doesn't count as done.
    const auto isDone = [role](const User *user) { return user && user->role.value_or(MemberRole::member) == role; };
    inBackground(moderate(member.id, GroupService(providers().api).changeMemberRole(chatId(), member.id, role), isDone, done.arg(member.name)));
}

void MemberActions::toggleHistory(const MemberLook &member)
{
    const QString done = member.seesHistory ? fixedText<"memberHistoryClosed">() : fixedText<"memberHistoryOpened">();
    const bool open = !member.seesHistory;
    const auto isDone = [open](const User *user) { return user && user->canSeeFullHistory == open; };
    inBackground(moderate(member.id, GroupService(providers().api).toggleMemberHistory(chatId(), member.id, open), isDone, done));
}

void MemberActions::toggleBlock(const MemberLook &member)
{
    const QString done = member.isBlocked ? fixedText<"memberUnblocked">() : fixedText<"memberBlocked">();
    const bool block = !member.isBlocked;
    // For somebody who is no longer listed, a blocking counts as done and an unblocking doesn't.
    const auto isDone = [block](const User *user) { return user ? user->isBlockedInGroup == block : block; };    // it may exclude them, too
    inBackground(moderate(member.id, GroupService(providers().api).blockGroupMember(chatId(), member.id, block), isDone, done));
}

// The caller has already made the request; here it is awaited and its end is told. isDone is asked
// only when an error doesn't settle whether the service did the work.
QCoro::Task<> MemberActions::moderate(qint64 userId, QCoro::Task<> request, Check isDone, QString doneText)
{
    const Turn life = m_life.current();
    const GroupNotices notices(*this);
    // Copied before the wait, as this object may not be there to ask afterwards.
    const qint64 groupId = chatId();
    QString refusal;
    bool isUnsure = false;
    try {
        co_await request;
    } catch (const std::exception &error) {
        refusal = GroupNotices::textOf(error);
        // C++ allows no co_await inside a handler, so the doubt is only noted here, where the
        // exception is still at hand, and cleared up below.
        isUnsure = mayBeDone(std::current_exception());
    }
    if (isUnsure && notices.counts()) {
        ChatList &list = notices.providers().chat.list();
        co_await list.refreshChatInfo(groupId);
        // counts() is asked again, as things may have changed during the wait. Without a group to
        // look at, the refusal stands.
        const ChatPtr group = notices.counts() ? list.getChat(groupId) : nullptr;
        if (group) {
            const auto member = std::ranges::find(group->members, userId, &User::id);
            // Say a blocking ended in such an error, but the group now shows the member as
            // blocked: isBlockedInGroup equals block, the refusal is dropped and the user reads
            // that it is done.
            if (isDone(member == group->members.end() ? nullptr : &*member))
                refusal.clear();
        }
    }
    // A refusal is told before the turn is asked, so it reaches the user even when the page is
    // gone; the text of success doesn't.
    if (!refusal.isEmpty()) {
        notices.complain(refusal);
        co_return;
    }
    if (!life.isCurrent())
        co_return;
    inBackground(reread());
    notices.say(doneText);
}

void MemberActions::remove(qint64 userId)
{
    inBackground(expel(userId));
}

// Needs no turn: after the wait it uses nothing but its own notices.
QCoro::Task<> MemberActions::expel(qint64 userId)
{
    const GroupNotices notices(*this);
    const GroupActions::Outcome outcome = co_await actions().removeGroupMember(chatId(), userId);
    notices.tell(outcome);
}
