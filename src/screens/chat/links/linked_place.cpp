/*
 * Reads the service's answer about a public handle into a LinkedPlace and words what a tap on it
 * does. Numbers and flags missing from the answer become 0 and false, so an empty answer gives a
 * group with id 0.
 */
#include "linked_place.h"

#include "texts/interface_text.h"
#include "utils/shown_name.h"

using namespace Qt::StringLiterals;

LinkedPlace LinkedPlace::of(const QString &handle, const QJsonObject &answer)
{
    // Accepts just a JSON true: a missing key, 1 or "true" gives false.
    const auto holds = [&answer](QLatin1StringView key) { return answer[key] == true; };
    LinkedPlace place;
    place.handle = handle;
    place.isPerson = answer["type"_L1] == "user"_L1;
    place.id = answer["id"_L1].toInteger();
    place.name = shownName(answer["name"_L1].toString());
    // isPerson has to be read by now, as it picks the fallback name.
    if (place.name.isEmpty())
        place.name = place.isPerson ? fixedText<"forwardedPerson">() : fixedText<"linkedGroup">();
    // The id counts just together with its flag: has_chat false with chat_id 12 leaves chatId at
    // 0, which means no chat.
    if (holds("has_chat"_L1))
        place.chatId = answer["chat_id"_L1].toInteger();
    place.zid = answer["zid"_L1].toString();
    place.avatar = answer["avatar"_L1].toString();
    place.isContact = holds("is_contact"_L1);
    place.membersCount = answer["members_count"_L1].toInteger();
    place.isPublic = holds("is_public"_L1);
    place.isMember = holds("is_member"_L1);
    place.hasAsked = holds("has_pending_request"_L1);
    return place;
}

QString LinkedPlace::members() const
{
    return isPerson ? QString() : fixedText<"membersOfGroup">().arg(membersCount);
}

QString LinkedPlace::invitation() const
{
    if (isPerson)
        return chatId != 0 ? fixedText<"openLinked">() : fixedText<"writeToPerson">();
    // Members and those who wait for an answer have nothing to be invited to.
    if (isMember || hasAsked)
        return {};
    return isPublic ? fixedText<"openLinked">() : fixedText<"askToJoin">();
}
