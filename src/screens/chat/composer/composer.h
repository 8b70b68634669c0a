#pragma once

#include "models/sticker.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/chat_draft.h"
#include "providers/chat/sending/send_limiter.h"
#include "providers/chat/sending/text_sender.h"
#include "screens/chat/composer/composer_link.h"
#include "screens/chat/quote/quote_preview.h"
#include "widgets/toast/app_toast.h"

// What stands above the text while it answers or changes a message.
struct ComposerBanner
{
    Q_GADGET
    QML_VALUE_TYPE(composerBanner)
    Q_PROPERTY(bool isShown MEMBER isShown CONSTANT)
    Q_PROPERTY(bool isEdit MEMBER isEdit CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QuotePreview preview MEMBER preview CONSTANT)

public:
    bool isShown = false;
    bool isEdit = false;
    QString title;
    QuotePreview preview;

    bool operator==(const ComposerBanner &) const = default;
};

// What the user writes in one open chat: a new message, an answer, or the new text of an old message. It begins with the
// chat's draft and leaves one behind. What stood in the field before an edit waits for the end of that.
class Composer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)             // custom emoji as tokens
    Q_PROPERTY(KnownEmoji knownEmoji READ knownEmoji NOTIFY knownEmojiChanged)      // that these may stand for
    Q_PROPERTY(bool hasText READ hasText NOTIFY textChanged)                        // more than white space
    Q_PROPERTY(bool canSend READ canSend NOTIFY textChanged)                        // a caption may also go
    Q_PROPERTY(bool isHeld READ isHeld NOTIFY heldChanged)      // keeps its shape for a moment after a message has gone
    Q_PROPERTY(ComposerBanner banner READ banner NOTIFY bannerChanged)
    Q_PROPERTY(ComposerBanner answerBanner READ answerBanner NOTIFY bannerChanged)  // also while an edit hides it
    Q_PROPERTY(ComposerLink *link READ link CONSTANT)
    Q_PROPERTY(SendLimiter *limiter READ limiter CONSTANT)

public:
    Composer(ChatProvider &chats, ApiService &api, SendLimiter &limiter, AppToast &toast, qint64 chatId, QObject *parent = nullptr);
    ~Composer() override;

    const QString &text() const { return m_text; }
    void setText(const QString &text);                          // as the user types
    bool hasText() const { return !m_text.trimmed().isEmpty(); }
    bool canSend() const { return hasText() || (m_editing && !m_editing->attachments.isEmpty()); }
    const KnownEmoji &knownEmoji() const { return m_knownEmoji; }
    bool isHeld() const { return m_hold.isActive(); }
    ComposerBanner banner() const;
    ComposerBanner answerBanner() const;
    ComposerLink *link() { return &m_link; }
    SendLimiter *limiter() const { return &m_limiter; }

    // The same chat may be open a second time, on top: there the user goes on with what was written here, and here again.
    bool leaveDraft();                                          // false when it was left before
    void takeDraft();
    bool hasLeft() const { return m_hasLeft; }

    // What goes out of the text, on whatever way: trimmed, with its custom emoji as entities.
    EncodedText encodedText() const;
    // The text leaves for a caption, and comes back when nothing was sent with it: at once, or when the field is free.
    // The text of an edit stays.
    EncodedText lendText();
    void takeBackText(const EncodedText &text);
    MessagePtr lendReply();                                     // the same for what is answered; null = nothing is
    void takeBackReply(const MessagePtr &message);
    MessagePtr latest(const MessagePtr &message) const;         // as it is by now; null once it has gone
    Q_INVOKABLE void insertCustomEmoji(const EmojiStatus &emoji);

    // Whether one more message may go out now; it is counted then, else the user is told why not.
    bool takeSend();
    Q_INVOKABLE void send();
    // The text as a message of its own that moves. It isn't limited.
    Q_INVOKABLE void sendWithEffect(const QString &effect);
    Q_INVOKABLE void sendSticker(const Sticker &sticker);

    Q_INVOKABLE void setReplyTo(const MessagePtr &message);
    Q_INVOKABLE void cancelReply();
    Q_INVOKABLE void setEditMessage(const MessagePtr &message);
    void cancelEdit();
    Q_INVOKABLE void closeBanner() { m_editing ? cancelEdit() : cancelReply(); }
    void takeBackEdits();                                           // those that the service has refused
    const MessagePtr &replyTo() const { return m_replyTo; }

    QString userName;                                               // unsent messages don't name their author

signals:
    void textChanged();
    void knownEmojiChanged();
    void heldChanged();
    void bannerChanged();
    void focusWanted();
    void insertionWanted(const QString &text);                  // in place of what is selected
    void emojiPicked(const QString &emoji);                     // beside the text
    void erasureWanted();
    void effectWanted(const QString &url);                      // of a premium sticker that has just gone out
    void refused();                                             // by the limit on sending
    void sending();                                             // a new message, in a moment
    void sent(const QString &text);                             // it is among the chat's messages now

private:
    ChatDraft written() const;                                  // as it stands in the field
    void storeDraft() const;
    void show(const ChatDraft &draft);
    void freeField();                                           // for what waits
    void followMessages();                                      // what it answers or changes is edited or deleted
    void followEdited();
    void endGoneEdit();
    TextSender::Options takeReply();
    void sendNew(const EncodedText &message);
    void post(const EncodedText &message, QJsonObject meta, TextSender::Options options = {});
    void sendEdit(const EncodedText &message);
    void replaceText(const EncodedText &text);
    void beginEdit(const MessagePtr &message);
    ChatDraft takeUnfinishedEdit(const Message &message);       // its text as it was left; else as it is

    ChatProvider &m_chats;
    SendLimiter &m_limiter;
    AppToast &m_toast;
    const qint64 m_chatId;
    QString m_text;
    KnownEmoji m_knownEmoji;
    MessagePtr m_replyTo;
    MessagePtr m_editing;
    QList<ChatDraft> m_waiting;                                 // for the field, the latest last
    bool m_hasLeft = false;
    ComposerLink m_link;
    Timer m_hold;
};
