#include "system_line.h"

using namespace Qt::StringLiterals;

namespace {

QString pinnedLine(const QString &name, const QString &target)
{
    constexpr qsizetype longest = 40;
    if (target.isEmpty())
        return name + u" закрепил(а) сообщение"_s;
    const qsizetype end = target.size() > longest && target[longest - 1].isHighSurrogate() ? longest - 1 : longest;
    const QString shown = target.size() > longest ? target.left(end) + u'…' : target;
    return name + u" закрепил(а): «"_s + shown + u'»';
}

} // namespace

QString systemLine(const Message &message, const Texts &texts)
{
    const QString action = message.systemAction(), user = message.systemUserName(), target = message.systemTargetName();
    const QString somebody = user.isEmpty() ? u"Кто-то"_s : user;
    if (action == "member_added"_L1)
        return texts.systemMemberAdded().arg(user, target);
    if (action == "member_removed"_L1)
        return texts.systemMemberRemoved().arg(user, target);
    if (action == "member_left"_L1)
        return texts.systemMemberLeft().arg(user);
    if (action == "member_joined"_L1)
        return (!target.isEmpty() ? target : !user.isEmpty() ? user : u"Участник"_s) + u" вступил(а) в группу"_s;
    if (action == "group_created"_L1)
        return texts.systemGroupCreated().arg(user);
    if (action == "group_name_changed"_L1)
        return texts.systemGroupRenamed().arg(user);
    if (action == "group_avatar_changed"_L1)
        return texts.systemGroupPhotoChanged().arg(user);
    if (action == "message_pinned"_L1)
        return pinnedLine(somebody, target);
    if (action == "message_unpinned"_L1)
        return somebody + u" открепил(а) сообщение"_s;
    if (!message.text.isEmpty() || action.isEmpty())
        return message.text;
    return (user + u' ' + action + u' ' + target).trimmed();
}
