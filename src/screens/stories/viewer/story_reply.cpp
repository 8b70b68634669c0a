/*
 * Holds the answer to a story while it is written, sends it as a chat message, and switches likes.
 * Custom emoji stand in the text as tokens; each change is encoded and kept in the chat memory
 * under the author, from where the constructor restores it. setMode() translates writing and not
 * writing into holds on the playback. The coroutines carry copies of what they need, because they
 * may outlast this object.
 */
#include "story_reply.h"

#include "providers/account/optimistic_switch.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "services/stories/stories_service.h"
#include "story_people.h"
#include "story_playback.h"
#include "story_sequence.h"
#include "texts/interface_text.h"
#include "utils/background.h"

using namespace Qt::StringLiterals;

namespace {

QCoro::Task<bool> sendLike(StorySurroundings around, qint64 storyId, bool isLiked)
{
    Stories &stories = around.providers.stories;
    // The pass lives until the coroutine ends, so it is still held while the request runs. The
    // account is asked only after the wait, which may have spanned a change; then nothing is sent.
    const Turnstile::Pass place = co_await stories.likes.enter();
    if (around.isSameAccount()) {
        auto request = isLiked ? stories.service.like(storyId) : stories.service.unlike(storyId);
        co_await request;
    }
    co_return isLiked;
}

std::shared_ptr<OptimisticSwitch> likeOf(const StorySurroundings &around, qint64 storyId)
{
    StoriesFeedProvider &feed = around.providers.stories.feed;
    // The feed is read anew on each call, so the switch starts from what is shown there. A story
    // that the feed no longer has counts as not liked.
    return std::make_shared<OptimisticSwitch>(OptimisticSwitch::Ends{
        .shown = [&feed, storyId] { return feed.story(storyId).value_or(Story()).likedByMe; },
        .show = [&feed, storyId](bool isLiked) { feed.applyLike(storyId, isLiked); },
        .send = [around, storyId](bool isLiked) { return sendLike(around, storyId, isLiked); }});
}

// The switch is taken by value: this share keeps it alive until the answer comes, even when the
// reply and its m_likes are gone.
QCoro::Task<> flip(StorySurroundings around, std::shared_ptr<OptimisticSwitch> like)
{
    const Turn account = around.providers.chat.session().generation.current();
    try {
        co_await like->flip(account);
    } catch (const std::exception &) {
        around.tellFailure(fixedText<"storyLikeFailed">());
    }
}

} // namespace

StoryReply::StoryReply(const StorySequence &sequence, StoryPlayback &playback, const StorySurroundings &around)
    : m_sequence(sequence), m_playback(playback), m_around(around)
{
    // Without an author 0 is looked up, a key under which keep() never writes.
    const EncodedText kept = around.providers.chat.memory().getStoryAnswer(sequence.reel().authorUserId.value_or(0));
    m_knownEmoji = emojiOf(kept.entities);
    m_text = tokensFromEntities(kept.text, kept.entities);
}

// Writing

void StoryReply::setMode(Mode mode)
{
    const Mode before = std::exchange(m_mode, mode);
    if (before == mode)
        return;
    // When typing ends with text in the field, Draft is set before Reply is lifted, so that the
    // playback isn't without a hold in between. Leaving the panel for Idle sets no Draft.
    m_playback.setHeld(StoryPlayback::Draft, before == Typing && mode == Idle && hasText());
    m_playback.setHeld(StoryPlayback::Reply, mode != Idle);
    emit modeChanged();
}

void StoryReply::noteFocus(bool hasFocus)
{
    // Losing the focus ends the answer only while typing; in Panel mode the field may lose it
    // without consequence.
    if (hasFocus)
        setMode(Typing);
    else if (m_mode == Typing)
        setMode(Idle);
}

void StoryReply::togglePanel()
{
    setMode(m_mode == Panel ? Typing : Panel);
}

bool StoryReply::dismiss()
{
    const bool isAnswering = m_mode != Idle;
    setMode(Idle);
    return isAnswering;
}

void StoryReply::setText(const QString &text)
{
    if (std::exchange(m_text, text) == text)
        return;
    keep(encodeCustomEmoji(m_text, m_knownEmoji));
    emit textChanged();
}

void StoryReply::keep(const EncodedText &text) const
{
    if (const auto author = m_sequence.reel().authorUserId)
        m_around.providers.chat.memory().keepStoryAnswer(*author, text);
}

void StoryReply::addEmoji(const QString &emoji)
{
    // An emoji added now would be lost, because post() empties the text once it has the chat.
    if (!m_isSending)
        setText(m_text + emoji);
}

void StoryReply::addCustomEmoji(const EmojiStatus &emoji)
{
    // It must be known before the text changes, as setText() encodes the tokens with m_knownEmoji.
    m_knownEmoji.insert(emoji.id, emoji);
    emit knownEmojiChanged();
    addEmoji(customEmojiToken(emoji.id));
}

// Sending

void StoryReply::send()
{
    if (hasText())
        inBackground(post(encodeCustomEmoji(m_text.trimmed(), m_knownEmoji), std::nullopt));
}

void StoryReply::sendSticker(const Sticker &sticker)
{
    inBackground(post({}, sticker));
}

QJsonObject StoryReply::storyReplyMeta() const
{
    const StoryItem &item = m_sequence.at(m_playback.index());
    // The author is read unchecked, so the caller must have made sure that there is one, as post()
    // does.
    QJsonObject answered{{u"author_id"_s, *m_sequence.reel().authorUserId},
                         {u"caption"_s, item.caption.isEmpty() ? QJsonValue() : item.caption}};
    if (const auto story = m_sequence.storyAt(m_playback.index()))
        answered.insert(u"story_id"_s, story->id);
    if (!item.mediaType.isEmpty())
        answered.insert(u"media_type"_s, item.mediaType);
    return {{u"story_reply"_s, answered}};
}

QCoro::Task<> StoryReply::post(EncodedText message, std::optional<Sticker> sticker)
{
    const auto author = m_sequence.reel().authorUserId;
    // One answer at a time. Nothing waits between this check and setSending(true), so a second
    // call can't slip through.
    if (m_isSending || !author)
        co_return;
    TextSender::Options options;
    options.meta = storyReplyMeta();                        // of the story that is there now: the chat may take its time
    if (!message.entities.isEmpty())
        options.meta->insert(u"custom_emoji"_s, customEmojiJson(message.entities));
    if (sticker)
        options.stickerPath = sticker->filePath;

    const Turn life = m_life.current();
    const StorySurroundings around = m_around;
    // Held by the coroutine, so that the story stands still until the answer is done, whichever
    // way post() returns.
    const auto pause = m_playback.pause();
    setSending(true);
    // Only the memory is emptied; the field keeps its text until the chat is there.
    if (!sticker)
        keep({});                                           // it is on its way, also when the viewer closes
    const ChatPtr chat = co_await story_people::chatWith(around.providers.chat.list(), *author);
    if (!around.isSameAccount())
        co_return;
    ChatMemory &memory = around.providers.chat.memory();
    // The text goes back into the memory when there is no chat, but not over something that was
    // written there during the wait.
    if (!chat && !sticker && memory.getStoryAnswer(*author).text.isEmpty())
        memory.keepStoryAnswer(*author, message);
    if (chat)
        inBackground(around.providers.chat.sender().sendMessage(chat->id, message.text, options));
    else if (sticker || !life.isCurrent())                  // else the text is still there to be seen
        around.tellFailure(fixedText<"storyReplyNotSent">());
    // From here on members are touched, so the object must still be there.
    if (!life.isCurrent())
        co_return;
    setSending(false);
    if (!chat)
        co_return;
    if (sticker) {
        emit sent(sticker->emoji.isEmpty() ? u"👍"_s : sticker->emoji);
        co_return;
    }
    emit sent(message.text);
    // Emptied before setMode(Idle), which would otherwise find text and set Draft. The explicit
    // lifting of Draft below serves an answer sent from Idle, where setMode() returns early.
    setText({});
    m_knownEmoji.clear();
    emit knownEmojiChanged();
    setMode(Idle);
    m_playback.setHeld(StoryPlayback::Draft, false);
}

void StoryReply::setSending(bool isSending)
{
    m_isSending = isSending;
    emit sendingChanged();
}

void StoryReply::toggleLike()
{
    const auto story = m_sequence.storyAt(m_playback.index());
    if (!story)
        return;
    // Each story keeps one switch for the life of this object, so repeated taps go through the
    // same one.
    std::shared_ptr<OptimisticSwitch> &like = m_likes[story->id];
    if (!like)
        like = likeOf(m_around, story->id);
    inBackground(flip(m_around, like));
}
