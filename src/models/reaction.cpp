#include "reaction.h"

#include "utils/json.h"
#include "utils/shown_name.h"

#include <QSet>

#include <algorithm>

using namespace Qt::Literals::StringLiterals;

Reaction Reaction::fromJson(const QJsonObject &json)
{
    const QJsonObject user = json["user"_L1].toObject();
    const auto either = [&](std::initializer_list<const char *> own, std::initializer_list<const char *> ofUser) {
        const QJsonValue value = json::firstOf(json, own);
        return value.isUndefined() ? json::firstOf(user, ofUser) : value;
    };
    Reaction reaction;
    reaction.emoji = json::text(json["emoji"_L1]);
    reaction.userId = json::looseInt(either({"user_id", "userId"}, {"id"})).value_or(0);
    reaction.userName = shownName(json::text(either({"user_name", "userName"}, {"name"})));
    reaction.userAvatar = json::filledText(either({"user_avatar", "avatar", "userAvatar"}, {"avatar", "avatar_url"}));
    reaction.count = int(json::looseInt(json["count"_L1]).value_or(1));
    reaction.reacted = json::isTrue(json["reacted"_L1]);
    return reaction;
}

QJsonObject Reaction::toJson() const
{
    QJsonObject json{{"emoji"_L1, emoji}, {"user_id"_L1, userId}, {"count"_L1, count}, {"reacted"_L1, reacted}};
    json::put(json, "user_name"_L1, userName);
    json::put(json, "user_avatar"_L1, userAvatar);
    return json;
}

QList<Reaction> Reaction::collapse(const QList<Reaction> &reactions)
{
    QSet<QString> namedEmoji;
    for (const Reaction &reaction : reactions) {
        if (reaction.userId != 0)
            namedEmoji.insert(reaction.emoji);
    }
    QList<Reaction> kept;
    std::copy_if(reactions.begin(), reactions.end(), std::back_inserter(kept), [&](const Reaction &reaction) {
        return reaction.userId != 0 || !namedEmoji.contains(reaction.emoji);
    });
    return kept;
}

QList<Reaction> Reaction::withOwnMarks(QList<Reaction> told, const QList<Reaction> &known)
{
    for (Reaction &reaction : told) {
        const auto isOwn = [&](const Reaction &other) { return other.userId == 0 && other.reacted && other.emoji == reaction.emoji; };
        if (reaction.userId == 0 && std::any_of(known.begin(), known.end(), isOwn))
            reaction.reacted = true;
    }
    return told;
}
