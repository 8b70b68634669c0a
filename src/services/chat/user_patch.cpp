#include "user_patch.h"

#include "utils/json.h"
#include "utils/shown_name.h"

std::optional<UserPatch> UserPatch::fromUpdated(const QJsonObject &data)
{
    const auto id = json::looseInt(json::firstOf(data, {"user_id", "id"}));
    if (!id)
        return std::nullopt;
    UserPatch patch;
    patch.userId = *id;
    patch.name = shownName(json::text(data["name"]));
    patch.zid = json::filledText(data["zid"]);
    patch.username = json::filledText(data["username"]);
    patch.avatar = json::filledText(data["avatar"]);
    patch.avatarChanged = data.contains("avatar");
    return patch;
}

UserPatch UserPatch::of(const User &user)
{
    UserPatch patch;
    patch.userId = user.id;
    patch.name = user.name;
    patch.zid = user.zid;
    patch.username = user.username;
    patch.avatar = user.avatar;
    patch.avatarChanged = true;
    return patch;
}

bool UserPatch::isEmpty() const
{
    return name.isNull() && zid.isNull() && username.isNull() && !avatarChanged && !emojiStatusChanged;
}

User UserPatch::apply(const User &user) const
{
    if (user.id != userId)
        return user;
    User patched = user;
    if (!name.isNull())
        patched.name = name;
    if (!zid.isNull())
        patched.zid = zid;
    if (!username.isNull())
        patched.username = username;
    if (avatarChanged && !avatar.isNull())
        patched.avatar = avatar;
    if (emojiStatusChanged)
        patched.emojiStatus = emojiStatus;
    return patched;
}

std::optional<Message> UserPatch::applyToAuthor(const Message &message) const
{
    if (message.userId != userId || !message.user)
        return std::nullopt;
    Message patched = message;
    patched.user = apply(*message.user);
    return patched;
}

std::optional<Chat> withPatchedMembers(const Chat &chat, const UserPatches &patches)
{
    std::optional<Chat> patched;
    for (qsizetype place = 0; place < chat.members.size(); ++place) {
        const User &member = chat.members.at(place);
        const auto patch = patches.constFind(member.id);
        if (patch == patches.cend())
            continue;
        const User changed = patch->apply(member);
        if (changed == member)
            continue;
        if (!patched)
            patched = chat;
        patched->members[place] = changed;
    }
    return patched;
}

std::optional<Message> withPatchedAuthor(const Message &message, const UserPatches &patches)
{
    const auto patch = patches.constFind(message.userId);
    return patch == patches.cend() ? std::nullopt : patch->applyToAuthor(message);
}
