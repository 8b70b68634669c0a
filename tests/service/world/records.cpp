/*
 * Builds the JSON records of users, chats, messages and reactions as one viewer may see them. A
 * chat record contains its members' user records and the last message this viewer sees; a message
 * record contains its author, its reactions and the message it answers. Nothing here changes the
 * world. Lookups with at() throw when a chat, member or reacting user is unknown, so the world
 * must be consistent before a record is made.
 */
#include "records.h"

#include "service/domains/contacts.h"
#include "service/domains/joining.h"
#include "service/domains/locations.h"
#include "service/domains/stickers.h"

#include <numeric>

namespace standin {

namespace {

// An empty text, an empty object and the id 0 all stand for "none" and travel as null.
QJsonValue orNull(const QString &text) { return text.isEmpty() ? QJsonValue() : QJsonValue(text); }
QJsonValue orNull(const QJsonObject &object) { return object.isEmpty() ? QJsonValue() : QJsonValue(object); }
QJsonValue orNull(Id id) { return id == 0 ? QJsonValue() : QJsonValue(id); }

QString roleOf(const Chat &chat, Id user)
{
    // The creator is tested first, as isManagedBy() is true for the creator as well.
    return user == chat.creator ? "owner" : chat.isManagedBy(user) ? "admin" : "member";
}

QJsonArray memberRecords(const World &world, const Chat &chat, Id viewer)
{
    QJsonArray list;
    for (const auto &[id, member] : chat.members) {
        QJsonObject record = userRecord(world, world.users.at(id), viewer);
        if (chat.isGroup()) {
            // Silencing has no end of its own, so a silenced member gets a date far ahead, and the
            // others null.
            static const QDateTime endless = QDateTime::fromString("2100-01-01T00:00:00Z", Qt::ISODate);
            // The creator appears as "admin" here, while roleOf() tells the creator "owner".
            record["pivot"] = QJsonObject{{"role", chat.isManagedBy(id) ? "admin" : "member"},
                {"muted_until", timeValue(member.isSilenced ? endless : QDateTime())},
                {"is_blocked", member.isBlocked}, {"can_see_full_history", member.seesHistory}};
        }
        list << record;
    }
    return list;
}

// The map is ordered by id, so walking it backwards finds the newest visible message first. Null
// when the member sees none, for instance after clearing the chat.
const Message *lastMessage(const Chat &chat, const Member &member)
{
    for (auto it = chat.messages.rbegin(); it != chat.messages.rend(); ++it) {
        if (member.sees(it->second))
            return &it->second;
    }
    return nullptr;
}

bool isAdult(const User &user)
{
    const QDate birth = QDate::fromString(user.birthDate, Qt::ISODate);
    // A missing or unreadable date counts as not adult. Someone born on 29 February 2000 is adult
    // from 28 February 2018, since addYears() falls back to the last valid day.
    return birth.isValid() && birth.addYears(18) <= QDate::currentDate();
}

}

QJsonObject userRecord(const World &world, const User &user, Id viewer)
{
    QJsonObject record{{"id", user.id}, {"name", user.name}, {"zid", user.zid}, {"username", orNull(user.username)},
        {"avatar", orNull(user.avatar)}, {"is_official", user.isOfficial}, {"is_deleted", user.isDeleted},
        {"is_searchable", user.isSearchable}, {"phone_hidden", user.isPhoneHidden}, {"video_allowed", true},
        {"created_at", timeValue(user.createdAt)}, {"emoji_status", orNull(user.emojiStatus)}};
    // Must come before the birth date below, which is decided by this entry. Without a viewer the
    // entry is absent, and the birth date stays out too.
    if (viewer != 0)
        record["contact_status"] = world.contacts->relation(viewer, user.id);
    // A hidden phone has no key at all; null means that there is no number to show.
    if (viewer == user.id || !user.isPhoneHidden)
        record["phone"] = orNull(user.phone);
    if (viewer == user.id || record.value("contact_status") == "accepted")
        record["birth_date"] = orNull(user.birthDate);
    if (viewer == user.id) {
        record["email"] = user.email;
        // Tells whether the stored text is a real date, not merely whether there is some text.
        record["birth_date_set"] = QDate::fromString(user.birthDate, Qt::ISODate).isValid();
        record["is_adult"] = isAdult(user);
    }
    return record;
}

// Counts people per message, not messages: three people on one and one on another make 4, even if
// the same person is in both.
static qint64 unseenReactionCount(const Member &member)
{
    return std::accumulate(member.unseenReactions.begin(), member.unseenReactions.end(), qint64(0),
                           [](qint64 count, const QSet<Id> &people) { return count + people.size(); });
}

// The viewer must be a member, as the pointer is dereferenced unchecked. With readUpTo at 10 and
// messages 9 to 12, only 11 and 12 are looked at. Of these, the viewer's own, the unseen and those
// already marked as read by the viewer do not count.
int unreadCount(const Chat &chat, Id viewer)
{
    const Member &member = *chat.member(viewer);
    int count = 0;
    for (auto it = chat.messages.upper_bound(member.readUpTo); it != chat.messages.end(); ++it)
        count += it->second.user != viewer && member.sees(it->second) && !it->second.reads.contains(viewer);
    return count;
}

// The viewer must be a member of the chat and a known user; 0 will not do here.
QJsonObject chatRecord(const World &world, const Chat &chat, Id viewer)
{
    const Member &member = *chat.member(viewer);
    const Message *last = lastMessage(chat, member);
    // The position in the viewer's own list of pins, from 0; -1 for a chat that is not pinned
    // becomes null below.
    const qsizetype pin = world.users.at(viewer).pinnedChats.indexOf(chat.id);
    QJsonObject record{{"id", chat.id}, {"type", chat.type}, {"name", orNull(chat.name)},
        {"description", orNull(chat.description)}, {"avatar", orNull(chat.avatar)}, {"zid", orNull(chat.zid)},
        {"members", memberRecords(world, chat, viewer)}, {"members_count", qint64(chat.members.size())},
        {"last_message", last ? QJsonValue(messageRecord(world, *last, viewer)) : QJsonValue()},
        {"unread_count", unreadCount(chat, viewer)}, {"unseen_reactions_count", unseenReactionCount(member)},
        {"created_at", timeText(chat.createdAt)}, {"is_muted", member.isMuted}, {"is_broadcast", chat.isBroadcast},
        {"my_role", roleOf(chat, viewer)}, {"creator_id", orNull(chat.creator)}, {"is_public", chat.isPublic},
        {"is_muted_in_group", member.isSilenced}, {"is_removed_from_group", false},
        {"storage_limit", chat.storageLimit}, {"storage_used", chat.storageUsed}, {"voice_allowed", true},
        {"pin_order", pin < 0 ? QJsonValue() : QJsonValue(pin)}};
    QJsonArray sharers;
    for (const Id user : world.locations->sharers(chat.id))
        sharers << user;
    record["live_locations"] = sharers;
    // Others do not get the key at all, rather than a 0.
    if (chat.isManagedBy(viewer))
        record["pending_join_requests_count"] = world.joining->pending(chat.id);
    if (chat.isPersonal()) {
        // In a chat with oneself this is the viewer.
        const Id other = chat.companion(viewer);
        record["contact_status"] = world.contacts->relation(viewer, other);
        record["is_blocked"] = world.contacts->hasBlocked(viewer, other);
        // Replaces the `true` set above, which stands for chats that are not personal.
        record["voice_allowed"] = world.users.at(other).takesVoice;
    }
    return record;
}

QJsonObject messageRecord(const World &world, const Message &message, Id viewer)
{
    const auto &siblings = world.chats.at(message.chat).messages;
    // If the answered message is no longer in the chat, reply_to is null while reply_to_id still
    // names it.
    const auto answered = siblings.find(message.replyTo);
    QJsonValue reply;
    if (answered != siblings.end()) {
        // A copy without its own reply ends the recursion after one level. If 3 answers 2 and 2
        // answers 1, the record of 3 holds that of 2, whose reply_to and reply_to_id are both
        // null.
        Message plain = answered->second;
        plain.replyTo = 0;
        reply = messageRecord(world, plain, viewer);
    }
    QJsonObject record{{"id", message.id}, {"chat_id", message.chat}, {"user_id", message.user}, {"text", message.text},
        {"type", message.type}, {"status", message.status()}, {"reply_to_id", orNull(message.replyTo)},
        {"reply_to", reply}, {"created_at", timeText(message.createdAt)}, {"edited_at", timeValue(message.editedAt)},
        {"attachments", message.attachments}, {"reactions", reactionRecords(world, message, viewer)},
        {"forwarded_from", orNull(message.forwardedFrom)}, {"honeycomb", orNull(message.honeycomb)},
        {"media_group_id", orNull(message.mediaGroupId)}, {"meta", message.meta}};
    const auto author = world.users.find(message.user);
    // An author who is not among the users leaves only user_id in the record.
    if (author != world.users.end())
        record["user"] = userRecord(world, author->second, viewer);
    if (!message.stickerPath.isEmpty()) {
        record["sticker_path"] = message.stickerPath;
        const auto reader = world.users.find(viewer);
        // Set only for a known viewer, so never in a record for a whole channel. A viewer without
        // a valid birth date counts as a minor.
        if (reader != world.users.end() && !isAdult(reader->second) && world.stickers->isForAdults(message.stickerPath))
            record["sticker_age_restricted"] = true;
    }
    return record;
}

// Has two shapes. Outside channels, each reaction is a row with its user and a count of 1. In a
// channel, rows are per emoji and name nobody: reactions A, B, A become A with 2 and B with 1.
QJsonArray reactionRecords(const World &world, const Message &message, Id viewer)
{
    QJsonArray list;
    if (world.chats.at(message.chat).type != u"channel") {
        for (const Reaction &reaction : message.reactions) {
            const User &user = world.users.at(reaction.user);
            list << QJsonObject{{"emoji", reaction.emoji}, {"user_id", user.id}, {"user_name", user.name},
                                {"user_avatar", orNull(user.avatar)}, {"count", 1}};
        }
        return list;
    }
    // A list rather than a set, so that the rows keep the order in which each emoji first
    // appeared.
    QStringList emojis;
    for (const Reaction &reaction : message.reactions) {
        if (!emojis.contains(reaction.emoji))
            emojis << reaction.emoji;
    }
    for (const QString &emoji : emojis) {
        const auto same = [&](const Reaction &reaction) { return reaction.emoji == emoji; };
        const auto own = [&](const Reaction &reaction) { return reaction.emoji == emoji && reaction.user == viewer; };
        QJsonObject row{{"emoji", emoji}, {"count", qint64(std::count_if(message.reactions.begin(), message.reactions.end(), same))}};
        // Left out without a viewer, as the same row then goes to different readers.
        if (viewer != 0)
            row["reacted"] = std::any_of(message.reactions.begin(), message.reactions.end(), own);
        list << row;
    }
    return list;
}

}
