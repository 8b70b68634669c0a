/*
 * Keeps what is being written in one chat: the text, with tokens for custom emoji, the message it
 * answers and the one it edits, while other drafts wait in a list. A draft enters the field
 * through show(), and freeField() brings in the last waiting one when the field falls free. send()
 * leads to sendEdit() or sendNew(), and new messages leave through post(). When the provider
 * changes, followMessages() swaps the held messages for their latest copies or lets go of those
 * that are gone. takeDraft() loads this state from the chat memory and leaveDraft() stores it.
 */
#include "composer.h"

#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/sending/message_actions.h"
#include "screens/chat/bubble/official_text.h"
#include "texts/interface_text.h"
#include "utils/background.h"

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

namespace {

qsizetype tokensIn(const QString &text)
{
    return text.count(customEmojiTokenRegex());
}

} // namespace

Composer::Composer(ChatProvider &chats, ApiService &api, SendLimiter &limiter, AppToast &toast, qint64 chatId, QObject *parent)
    : QObject(parent), m_chats(chats), m_limiter(limiter), m_toast(toast), m_chatId(chatId), m_link(api)
{
    // During an edit the link is given an empty text. The handler reads m_editing, so that has to
    // be up to date before textChanged() goes out.
    connect(this, &Composer::textChanged, &m_link, [this] { m_link.watch(m_editing ? QString() : m_text); });
    connect(&chats, &ChatProvider::messageDeleted, this, [this](qint64, qint64 messageId) {
        // followMessages() looks at the open draft alone, so the waiting ones hear of a deletion
        // here.
        for (ChatDraft &draft : m_waiting)
            draft.noteDeleted(messageId);
        if (m_replyTo && m_replyTo->id == messageId)
            cancelReply();
        if (m_editing && m_editing->id == messageId)
            endGoneEdit();
    });
    takeDraft();
    connect(&chats, &ChatProvider::changed, this, &Composer::followMessages);
}

Composer::~Composer()
{
    leaveDraft();
}

// The draft

ChatDraft Composer::written() const
{
    // Not trimmed, unlike encodedText(): a draft comes back with the spaces it was left with.
    return {encodeCustomEmoji(m_text, m_knownEmoji), m_replyTo, m_editing};
}

void Composer::storeDraft() const
{
    m_chats.memory().saveDraft(m_chatId, written(), m_waiting);
}

bool Composer::leaveDraft()
{
    // A second call stores nothing until takeDraft() has reset the flag, so the destructor adds
    // nothing after an explicit leave.
    if (std::exchange(m_hasLeft, true))
        return false;
    storeDraft();
    return true;
}

void Composer::takeDraft()
{
    m_hasLeft = false;
    // Loaded before show(), which may find that the edited message is gone and then take the next
    // draft from this list.
    m_waiting = m_chats.memory().getWaitingDrafts(m_chatId);
    show(m_chats.memory().getDraft(m_chatId));
    if (written().isEmpty())                // it was an edit, and its message has gone
        freeField();
}

void Composer::show(const ChatDraft &draft)
{
    // Both messages are set before the text, because replaceText() emits textChanged() and its
    // listeners read them.
    m_replyTo = draft.answered;
    m_editing = draft.edited;
    replaceText(draft);
    emit bannerChanged();
    followMessages();                       // they may have gone meanwhile
}

void Composer::freeField()
{
    // The list works as a stack: if A and then B were put away, B returns first and A after it.
    // With nothing waiting, an empty draft clears the field and ends an edit.
    ChatDraft next = m_waiting.isEmpty() ? ChatDraft() : m_waiting.takeLast();
    if (m_replyTo)
        next.answered = m_replyTo;          // chosen since
    show(next);
}

// The text

void Composer::setText(const QString &text)
{
    if (text == m_text)
        return;
    m_text = text;
    emit textChanged();
    if (!text.isEmpty())
        m_chats.presence().sendTypingEvent(m_chatId);
}

void Composer::replaceText(const EncodedText &text)
{
    m_knownEmoji = emojiOf(text.entities);
    emit knownEmojiChanged();               // first: the text field looks its tokens up
    m_text = tokensFromEntities(text.text, text.entities);
    emit textChanged();
}

EncodedText Composer::encodedText() const
{
    return encodeCustomEmoji(m_text.trimmed(), m_knownEmoji);
}

EncodedText Composer::lendText()
{
    // The text of an edit belongs to its message and isn't lent; the caller gets an empty one and
    // the field stays as it is.
    const EncodedText text = m_editing ? EncodedText() : encodedText();
    if (!text.text.isEmpty())
        replaceText({});
    return text;
}

void Composer::takeBackText(const EncodedText &text)
{
    if (text.text.isEmpty())
        return;
    // After leaveDraft() the stored state is loaded again first. That also resets m_hasLeft, so
    // the next leaveDraft() stores the returned text with the rest.
    if (m_hasLeft)
        takeDraft();
    // An occupied field isn't overwritten. The text goes to the front of the list, and since
    // freeField() takes from the end, it returns after the drafts that already wait.
    if (hasText() || m_editing)
        m_waiting.prepend({text});
    else
        replaceText(text);
}

MessagePtr Composer::lendReply()
{
    const MessagePtr message = m_replyTo;
    cancelReply();
    return message;
}

void Composer::takeBackReply(const MessagePtr &message)
{
    // A reply chosen in the meantime wins over the one that comes back.
    if (!message || m_replyTo)
        return;
    m_replyTo = latest(message);
    emit bannerChanged();
}

void Composer::insertCustomEmoji(const EmojiStatus &emoji)
{
    // The emoji has to be known before its token is inserted, or encoding couldn't match the token
    // to it.
    m_knownEmoji.insert(emoji.id, emoji);
    emit knownEmojiChanged();
    emit insertionWanted(customEmojiToken(emoji.id));
}

// Sending

bool Composer::takeSend()
{
    const bool isAllowed = m_limiter.takeSend();
    if (!isAllowed)
        emit refused();
    return isAllowed;
}

void Composer::send()
{
    // canSend() is asked first, so a text that can't go doesn't reach the limiter.
    if (!canSend() || !takeSend())
        return;
    const EncodedText message = encodedText();
    if (const qsizetype tokens = tokensIn(m_text); tokens > 0) {
        DebugLogService::chat(u"send custom emoji [build v4]: tokens in field=%1 known=%2 entities=%3"_s
                                  .arg(tokens).arg(m_knownEmoji.size()).arg(message.entities.size()));
        if (message.entities.isEmpty())
            m_toast.show(fixedText<"emojiUnknown">(), {.isError = true});
    }
    if (m_editing)
        sendEdit(message);
    else
        sendNew(message);
}

// Every text that leaves as a message of its own
void Composer::post(const EncodedText &message, QJsonObject meta, TextSender::Options options)
{
    emit sending();
    if (!message.entities.isEmpty())
        meta.insert("custom_emoji"_L1, customEmojiJson(message.entities));
    if (!meta.isEmpty())
        options.meta = meta;
    inBackground(m_chats.sender().sendMessage(m_chatId, message.text, options));
}

TextSender::Options Composer::takeReply()
{
    // lendReply() also clears the reply and its banner, so one choice serves one message. Without
    // a reply replyToId stays unset.
    TextSender::Options options{.replyTo = lendReply()};
    if (options.replyTo)
        options.replyToId = options.replyTo->id;
    return options;
}

void Composer::sendNew(const EncodedText &message)
{
    // The meta is read while the link still remembers the text; forget() and freeField() come
    // afterwards.
    const QJsonObject meta = m_link.metaFor(m_text);
    post(message, meta, takeReply());

    // heldChanged() is emitted twice: at once, with the timer running, and again when the 400 ms
    // are over.
    m_hold.start(400ms, [this] { emit heldChanged(); });
    emit heldChanged();
    m_link.forget();
    freeField();
    // Stored after freeField(), so the draft in memory is what now stands in the field and not the
    // text just sent.
    storeDraft();
    emit focusWanted();
    emit sent(message.text);
}

void Composer::sendWithEffect(const QString &effect)
{
    if (!hasText()) {
        m_toast.show(fixedText<"writeTextFirst">(), {.isError = true});
        return;
    }
    const EncodedText message = encodedText();
    post(message, {{"effect"_L1, effect}}, takeReply());
    m_link.forget();
    freeField();                                            // also of an edit: what it had written has just gone out
    storeDraft();
    emit sent(message.text);
}

void Composer::sendSticker(const Sticker &sticker)
{
    if (!takeSend())
        return;
    TextSender::Options options = takeReply();
    options.stickerPath = sticker.filePath;
    // The text is empty and the field isn't touched: what is being written stays there, though its
    // reply goes with the sticker.
    post({}, {}, options);
    if (sticker.hasEffect())
        emit effectWanted(sticker.effectUrl());
    emit sent({});
}

void Composer::sendEdit(const EncodedText &message)
{
    // An edit without a change closes and sends no request.
    if (!written().isChanged()) {
        cancelEdit();
        return;
    }
    // An empty list takes the old emoji away; without one the service would keep them.
    std::optional<QJsonArray> customEmoji;
    // Three cases: emoji now gives their list, emoji before but none now gives an empty list, and
    // none at either time leaves the value unset.
    if (!message.entities.isEmpty() || !customEmojiEntities(m_editing->meta).isEmpty())
        customEmoji = customEmojiJson(message.entities);
    m_chats.memory().takeRefusedEdit(m_editing->id);        // this one counts now
    inBackground(m_chats.actions().editMessage(m_chatId, m_editing->id, message.text, customEmoji));
    cancelEdit();
    emit focusWanted();
}

// Answering and editing

void Composer::setReplyTo(const MessagePtr &message)
{
    m_replyTo = message;
    followMessages();                       // it may have gone while its menu was open
    emit bannerChanged();
    emit focusWanted();
}

void Composer::followMessages()
{
    if (m_editing)
        followEdited();
    const MessagePtr answered = latest(m_replyTo);
    // Pointers are compared, so the banner is announced for a newer copy as well as for a reply
    // that has gone.
    if (std::exchange(m_replyTo, answered) != answered)
        emit bannerChanged();
}

void Composer::followEdited()
{
    const MessagePtr edited = latest(m_editing);
    if (!edited) {
        endGoneEdit();
        return;
    }
    // Asked before m_editing is exchanged, since isChanged() judges the text against the message
    // held there. If "a" becomes "b" elsewhere, an untouched "a" is replaced, while a "c" that the
    // user has typed stays.
    const bool isTouched = written().isChanged();
    if (std::exchange(m_editing, edited) == edited)
        return;
    if (!isTouched && written().isChanged())            // edited elsewhere
        replaceText(takeUnfinishedEdit(*edited));
    emit bannerChanged();
}

MessagePtr Composer::latest(const MessagePtr &message) const
{
    if (!message)
        return nullptr;
    const MessageStore &messages = m_chats.messages();
    // The sender may know the message under another id; that one is then used for both lookups. A
    // message that isn't loaded but isn't gone either keeps the copy passed in.
    const qint64 id = m_chats.sender().replyTarget(message->id).value_or(message->id);
    if (messages.isGone(m_chatId, id))
        return nullptr;
    const MessagePtr loaded = messages.findLoadedMessage(m_chatId, id);
    return loaded ? loaded : message;
}

// What was written for it stays, as the text of a new message.
void Composer::endGoneEdit()
{
    if (!written().isChanged()) {
        cancelEdit();
        return;
    }
    m_editing = nullptr;
    emit textChanged();                     // it may name a page
    emit bannerChanged();
}

void Composer::cancelReply()
{
    if (!std::exchange(m_replyTo, nullptr))
        return;
    emit bannerChanged();
}

void Composer::setEditMessage(const MessagePtr &message)
{
    if (m_chats.messages().isGone(m_chatId, message->id))
        return;                             // while its menu was open: the field keeps what is being written
    if (!m_editing || m_editing->id != message->id)
        beginEdit(message);
    emit focusWanted();
}

void Composer::beginEdit(const MessagePtr &message)
{
    const ChatDraft before = written();
    // An open edit is put away if it was changed; other writing is put away if it has text or a
    // reply. An untouched edit is dropped, as its message can supply the text again.
    const bool waits = m_editing ? before.isChanged() : hasText() || m_replyTo;
    if (waits)
        m_waiting.append(before);
    ChatDraft edit = takeUnfinishedEdit(*message);
    edit.edited = message;
    if (!waits && m_replyTo)
        edit.answered = m_replyTo;          // chosen during an edit that is given up
    show(edit);
}

// Looks for the text in order: an edit that waits in the list, one that the service refused, then
// the message's own text. The first two are taken out where they were kept, so the same draft
// can't return twice.
ChatDraft Composer::takeUnfinishedEdit(const Message &message)
{
    const auto isOfIt = [&message](const ChatDraft &draft) { return draft.edited && draft.edited->id == message.id; };
    const auto waiting = std::find_if(m_waiting.begin(), m_waiting.end(), isOfIt);
    if (waiting != m_waiting.end()) {
        // Copied before erase(), which invalidates the iterator.
        const ChatDraft draft = *waiting;
        m_waiting.erase(waiting);
        return draft;
    }
    return {m_chats.memory().takeRefusedEdit(message.id).value_or(ChatDraft::textOf(message))};
}

// What the user had written comes back at once, or when they edit the message again: now they may be writing another.
void Composer::takeBackEdits()
{
    for (const qint64 messageId : m_chats.memory().takeRefusals(m_chatId)) {
        m_toast.show(fixedText<"couldNotEdit">(), {.isError = true});
        const MessagePtr message = m_chats.messages().findLoadedMessage(m_chatId, messageId);
        // An open edit of this very message with nothing changed may be replaced by the refused
        // text. beginEdit() is called directly because setEditMessage() leaves an edit of the same
        // message alone.
        const bool isSame = m_editing && m_editing->id == messageId && !written().isChanged();
        if (message && (isSame || written().isEmpty()))
            beginEdit(message);
    }
    for (const EncodedText &text : m_chats.memory().takeLostEdits(m_chatId))
        takeBackText(text);                 // nobody can edit these again: they are new messages
}

void Composer::cancelEdit()
{
    // freeField() replaces m_editing through show(), so the next draft may itself be an edit.
    if (m_editing)
        freeField();
}

ComposerBanner Composer::banner() const
{
    // An edit hides the reply in the banner, though m_replyTo is kept and shows again if it is
    // still there afterwards.
    if (m_editing)
        return {true, true, fixedText<"editing">(), QuotePreview::of(*m_editing)};
    return answerBanner();
}

ComposerBanner Composer::answerBanner() const
{
    if (!m_replyTo)
        return {};
    // A message without its user gets the own name if the user wrote it; otherwise the title does
    // without a name.
    const QString ownName = m_chats.session().isMe(m_replyTo->userId) ? userName : QString();
    const QString name = m_replyTo->user ? m_replyTo->user->name : ownName;
    return {true, false, name.isEmpty() ? fixedText<"inReply">() : fixedText<"inReplyTo">().arg(name),
            QuotePreview::of(*m_replyTo, nullptr, isFromOfficial(*m_replyTo, m_chats.list().getChat(m_chatId).get()))};
}
