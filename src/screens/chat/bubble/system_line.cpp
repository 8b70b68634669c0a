/*
 * Turns a system message into one line of text by comparing its action with the known ones. Names
 * come from the message and the wording from the texts; an unknown action falls back to the
 * message's own text, then to its raw parts.
 */
#include "system_line.h"

#include "texts/interface_text.h"
#include "utils/short_text.h"

using namespace Qt::StringLiterals;

namespace {

QString pinnedLine(const QString &name, const QString &target)
{
    constexpr qsizetype longest = 40;
    if (target.isEmpty())
        return fixedText<"systemPinned">().arg(name);
    // Both values go into one arg() call, so a "%2" inside a name isn't taken for a placeholder.
    return fixedText<"systemPinnedText">().arg(name, shortened(target, longest));
}

} // namespace

QString systemLine(const Message &message, const Texts &texts)
{
    const QString action = message.systemAction(), user = message.systemUserName(), target = message.systemTargetName();
    const QString somebody = user.isEmpty() ? fixedText<"somebody">() : user;
    if (action == "member_added"_L1)
        return texts.get<"systemMemberAdded">().arg(user, target);
    if (action == "member_removed"_L1)
        return texts.get<"systemMemberRemoved">().arg(user, target);
    if (action == "member_left"_L1)
        return texts.get<"systemMemberLeft">().arg(user);
    // Whoever joined may be named as the target or as the user; the target wins when both are
    // there.
    if (action == "member_joined"_L1)
        return fixedText<"systemMemberJoined">().arg(!target.isEmpty() ? target : !user.isEmpty() ? user : fixedText<"someMember">());
    if (action == "group_created"_L1)
        return texts.get<"systemGroupCreated">().arg(user);
    if (action == "group_name_changed"_L1)
        return texts.get<"systemGroupRenamed">().arg(user);
    if (action == "group_avatar_changed"_L1)
        return texts.get<"systemGroupPhotoChanged">().arg(user);
    if (action == "message_pinned"_L1)
        return pinnedLine(somebody, target);
    if (action == "message_unpinned"_L1)
        return fixedText<"systemUnpinned">().arg(somebody);
    if (!message.text.isEmpty() || action.isEmpty())
        return message.text;
    // Trimming removes the space that an empty name leaves: "Ann", an action "x" and no target
    // give "Ann x".
    return (user + u' ' + action + u' ' + target).trimmed();
}
