/*
 * Turns the flat list of reactions to a message into one chip per emoji. ReactionChips::of
 * collapses and groups the list and hands each group to chipOf, which decides whether faces, a
 * number or both are shown. faceOf supplies a face and falls back on the avatar map when the
 * reaction has no picture. Nothing is kept between calls.
 */
#include "reaction_chip.h"

#include "models/user.h"

namespace {

constexpr int mostFaces = 3;

ReactionFace faceOf(const Reaction &reaction, qint64 userId, const QHash<qint64, QString> &avatars)
{
    User user;
    user.avatar = reaction.userAvatar.isEmpty() ? avatars.value(userId) : reaction.userAvatar;
    return {reaction.userName, user.fullAvatarUrl()};
}

// Needs at least one reaction, as it takes the emoji from the first.
ReactionChip chipOf(const QList<Reaction> &reactions, qint64 myUserId, const QHash<qint64, QString> &avatars)
{
    const Reaction &first = reactions.first();
    ReactionChip chip;
    chip.emoji = first.emoji;
    if (reactions.size() == 1 && first.userId == 0 && first.reacted && first.count <= 1) {     // the user alone
        chip.isMine = true;
        chip.faces = {faceOf(first, myUserId, avatars)};
        return chip;
    }
    // An entry with user id 0 names nobody, so there is no face to show and the number comes from
    // the entry itself.
    const auto isCounted = [](const Reaction &reaction) { return reaction.userId == 0; };
    if (std::any_of(reactions.begin(), reactions.end(), isCounted)) {
        chip.isMine = first.reacted;
        chip.count = first.count;
        return chip;
    }
    chip.isMine = std::any_of(reactions.begin(), reactions.end(), [&](const Reaction &reaction) { return reaction.userId == myUserId; });
    // Three people give three faces and count 0; five give three faces and count 5.
    chip.count = reactions.size() > mostFaces ? int(reactions.size()) : 0;
    for (const Reaction &reaction : reactions.first(std::min<qsizetype>(reactions.size(), mostFaces)))
        chip.faces.append(faceOf(reaction, reaction.userId, avatars));
    return chip;
}

} // namespace

QVariantList ReactionChip::faceList() const
{
    QVariantList list;
    for (const ReactionFace &face : faces)
        list.append(QVariant::fromValue(face));
    return list;
}

ReactionChips ReactionChips::of(const QList<Reaction> &reactions, qint64 myUserId, const QHash<qint64, QString> &avatars)
{
    // QHash has no order of its own, so the emoji are also listed as they first turn up.
    QStringList order;
    QHash<QString, QList<Reaction>> byEmoji;
    for (const Reaction &reaction : Reaction::collapse(reactions)) {
        if (!byEmoji.contains(reaction.emoji))
            order.append(reaction.emoji);
        byEmoji[reaction.emoji].append(reaction);
    }
    ReactionChips chips;
    for (const QString &emoji : order)
        chips.list.append(chipOf(byEmoji[emoji], myUserId, avatars));
    return chips;
}
