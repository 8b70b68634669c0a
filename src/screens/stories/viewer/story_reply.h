#pragma once

#include "models/sticker.h"
#include "story_surroundings.h"
#include "utils/custom_emoji_text.h"

#include <QCoroTask>
#include <QtQml/qqmlregistration.h>

class OptimisticSwitch;
class StoryPlayback;
class StorySequence;

// The answer to somebody else's story: a message in the chat with its author, or a like. What was typed and not sent is
// there again when the author's stories are opened the next time.
class StoryReply : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("A part of StoryViewing")
    Q_PROPERTY(QString text MEMBER m_text WRITE setText NOTIFY textChanged)
    Q_PROPERTY(bool hasText READ hasText NOTIFY textChanged)
    Q_PROPERTY(KnownEmoji knownEmoji MEMBER m_knownEmoji NOTIFY knownEmojiChanged)      // picked for this answer
    Q_PROPERTY(Mode mode READ mode NOTIFY modeChanged)
    Q_PROPERTY(bool isSending MEMBER m_isSending NOTIFY sendingChanged)

public:
    enum Mode { Idle, Typing, Panel };
    Q_ENUM(Mode)

    StoryReply(const StorySequence &sequence, StoryPlayback &playback, const StorySurroundings &around);

    void setText(const QString &text);
    bool hasText() const { return !m_text.trimmed().isEmpty(); }
    Mode mode() const { return m_mode; }

    Q_INVOKABLE void noteFocus(bool hasFocus);              // of the field
    Q_INVOKABLE void togglePanel();
    bool dismiss();                                         // false when the user wasn't answering

    Q_INVOKABLE void addEmoji(const QString &emoji);
    Q_INVOKABLE void addCustomEmoji(const EmojiStatus &emoji);
    Q_INVOKABLE void send();
    Q_INVOKABLE void sendSticker(const Sticker &sticker);
    Q_INVOKABLE void toggleLike();

signals:
    void textChanged();
    void knownEmojiChanged();
    void modeChanged();
    void sendingChanged();
    void sent(const QString &label);                        // while the text is still there

private:
    QJsonObject storyReplyMeta() const;
    QCoro::Task<> post(EncodedText message, std::optional<Sticker> sticker);
    void keep(const EncodedText &text) const;
    void setMode(Mode mode);
    void setSending(bool isSending);

    const StorySequence &m_sequence;
    StoryPlayback &m_playback;
    const StorySurroundings m_around;
    QString m_text;
    KnownEmoji m_knownEmoji;
    Mode m_mode = Idle;
    bool m_isSending = false;
    QHash<qint64, std::shared_ptr<OptimisticSwitch>> m_likes;       // by story
    Turns m_life;
};
