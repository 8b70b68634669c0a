#include "reaction_guard.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

void ReactionGuard::remember(qint64 messageId, qint64 userId, const QString &emoji, const QString &avatar,
                             const QString &name)
{
    const milliseconds now = Clock::current().elapsed();
    m_mine.removeIf([&](const auto &entry) { return entry.value().until < now; });
    m_mine.insert(messageId, Mine{userId, emoji, now + memory, name, avatar});
}

std::optional<ReactionGuard::Mine> ReactionGuard::live(qint64 messageId) const
{
    const auto mine = m_mine.constFind(messageId);
    if (mine == m_mine.constEnd() || mine->until < Clock::current().elapsed())
        return std::nullopt;
    return *mine;
}

bool ReactionGuard::forget(qint64 messageId, const QString &emoji)
{
    const auto mine = live(messageId);
    if (mine && mine->emoji != emoji)
        return false;
    m_mine.remove(messageId);
    return true;
}

QList<Reaction> ReactionGuard::reconcile(qint64 messageId, const QList<Reaction> &reactions) const
{
    const auto mine = live(messageId);
    if (!mine)
        return Reaction::collapse(reactions);

    std::optional<Reaction> fromService;
    QList<Reaction> result;
    for (const Reaction &reaction : reactions) {
        if (reaction.userId != mine->userId)
            result.append(reaction);
        else if (!fromService)
            fromService = reaction;
    }
    if (!mine->emoji.isNull()) {
        Reaction own = fromService.value_or(Reaction());
        if (own.emoji != mine->emoji || (own.userAvatar.isNull() && !mine->avatar.isNull())) {
            own = Reaction{.emoji = mine->emoji, .userId = mine->userId,
                           .userName = own.userName.isNull() ? mine->name : own.userName,
                           .userAvatar = own.userAvatar.isNull() ? mine->avatar : own.userAvatar};
        }
        result.append(own);
    }
    return Reaction::collapse(result);
}

QJsonArray ReactionGuard::reconcileJson(qint64 messageId, const QJsonArray &raw) const
{
    const auto mine = live(messageId);
    if (!mine)
        return raw;

    QJsonObject fromService;
    QJsonArray result;
    for (const QJsonValue &entry : raw) {
        if (entry.isObject() && json::strictInt(entry["user_id"_L1]) == mine->userId)
            fromService = entry.toObject();
        else
            result.append(entry);
    }
    if (mine->emoji.isNull())
        return result;

    const QString avatar = json::text(fromService.value("user_avatar"_L1));
    if (json::text(fromService.value("emoji"_L1)) == mine->emoji && (!avatar.isNull() || mine->avatar.isNull())) {
        result.append(fromService);
        return result;
    }
    const QString name = json::text(fromService.value("user_name"_L1));
    QJsonObject own{{"user_id"_L1, mine->userId}, {"emoji"_L1, mine->emoji}};
    json::put(own, "user_name"_L1, name.isNull() ? mine->name : name);
    json::put(own, "user_avatar"_L1, avatar.isNull() ? mine->avatar : avatar);
    result.append(own);
    return result;
}
