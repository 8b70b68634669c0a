#include "reaction_motion.h"

#include "services/emoji/reaction_animations_service.h"

ReactionMotion::ReactionMotion(ReactionAnimationsService &animations, Preferences &preferences)
    : m_animations(animations), m_seen(preferences)
{
    connect(&animations, &ReactionAnimationsService::changed, this, [this] {
        ++m_changes;
        emit changed();
    });
}

QString ReactionMotion::animationOf(const QString &emoji) const
{
    return m_animations.localFileFor(emoji);
}

QString ReactionMotion::effectOf(const QString &emoji) const
{
    return m_animations.effectFileFor(emoji);
}

bool ReactionMotion::takeFirstSight(const MessagePtr &message)
{
    return message && take(EmojiAnimationSeenStore::keyOf(*message));
}

bool ReactionMotion::hadStickerEffect(const Message &message) const
{
    return m_seen.hasPlayed(EmojiAnimationSeenStore::effectKeyOf(message));
}

bool ReactionMotion::takeStickerEffect(const Message &message)
{
    return take(EmojiAnimationSeenStore::effectKeyOf(message));
}

bool ReactionMotion::take(const QString &key)
{
    if (m_seen.hasPlayed(key))
        return false;
    m_seen.markPlayed(key);
    return true;
}

bool ReactionMotion::Pauses::take(qint64 messageId, const QString &emoji)
{
    const milliseconds now = Clock::current().elapsed();
    m_ends.removeIf([now](const auto &end) { return end.value() <= now; });
    if (m_ends.contains({messageId, emoji}))
        return false;
    m_ends.insert({messageId, emoji}, now + m_length);
    return true;
}
