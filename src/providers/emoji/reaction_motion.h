#pragma once

#include "providers/chat/messages/message_order.h"
#include "services/emoji/emoji_animation_seen_store.h"

#include <QObject>

class ReactionAnimationsService;

// With what the emoji at messages move, and when. Several views may show the same message: each answer that it is time to
// move is given to one of them.
class ReactionMotion : public QObject
{
    Q_OBJECT
    Q_PROPERTY(int changes MEMBER m_changes NOTIFY changed)         // of the files that there are

public:
    ReactionMotion(ReactionAnimationsService &animations, Preferences &preferences);

    // Paths of Lottie files; empty when the emoji has none.
    Q_INVOKABLE QString animationOf(const QString &emoji) const;
    Q_INVOKABLE QString effectOf(const QString &emoji) const;

    Q_INVOKABLE bool takePlay(qint64 messageId, const QString &emoji) { return m_played.take(messageId, emoji); }
    Q_INVOKABLE bool takeBurst(qint64 messageId, const QString &emoji) { return m_burst.take(messageId, emoji); }
    Q_INVOKABLE bool takeFirstSight(const MessagePtr &message);     // of a message that is one emoji; across restarts
    bool hadStickerEffect(const Message &message) const;            // that of its sticker has played; across restarts
    bool takeStickerEffect(const Message &message);

signals:
    void changed();

private:
    bool take(const QString &key);

    class Pauses                                        // which emoji moved lately, and where
    {
    public:
        explicit Pauses(milliseconds length) : m_length(length) {}
        bool take(qint64 messageId, const QString &emoji);

    private:
        const milliseconds m_length;
        QHash<std::pair<qint64, QString>, milliseconds> m_ends;
    };

    ReactionAnimationsService &m_animations;
    EmojiAnimationSeenStore m_seen;
    int m_changes = 0;
    Pauses m_played{std::chrono::minutes(5)};
    Pauses m_burst{std::chrono::seconds(30)};
};
