#include "chat_draft.h"

namespace {

bool haveSameEmoji(const CustomEmojiEntities &one, const CustomEmojiEntities &other)
{
    return std::equal(one.begin(), one.end(), other.begin(), other.end(), [](const auto &a, const auto &b) {
        return a.offset == b.offset && a.emoji.id == b.emoji.id;
    });
}

} // namespace

EncodedText ChatDraft::textOf(const Message &message)
{
    return {message.text, customEmojiEntities(message.meta)};
}

bool ChatDraft::isChanged() const
{
    return edited && (text.trimmed() != edited->text.trimmed() || !haveSameEmoji(entities, customEmojiEntities(edited->meta)));
}

void ChatDraft::noteDeleted(qint64 messageId)
{
    if (answered && answered->id == messageId)
        answered = nullptr;
    if (!edited || edited->id != messageId)
        return;
    if (!isChanged())
        EncodedText::operator=({});
    edited = nullptr;
}
