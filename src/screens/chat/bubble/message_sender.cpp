/*
 * Gathers a message's author from the message and its surroundings, with a name colour that
 * follows from the user id alone.
 */
#include "message_sender.h"

#include <array>

namespace {

QColor senderNameColor(qint64 userId)
{
    constexpr std::array<QRgb, 7> palette{0xFF5B8DEF, 0xFF32D74B, 0xFFFF6B6B, 0xFFFFBE0B, 0xFFBB86FC, 0xFFFF8A65, 0xFF4DD0E1};
    // The remainder has the sign of the id, so abs() comes after it: -9 gives -2, then index 2.
    return QColor::fromRgb(palette[size_t(std::abs(userId % qint64(palette.size())))]);
}

} // namespace

MessageSender MessageSender::of(const Message &message, const MessageSurroundings &around)
{
    return {message.userId, around.senderName, senderNameColor(message.userId), around.senderAvatarUrl,
            EmojiWearer::of(message.user ? &*message.user : nullptr), around.senderRole == MemberRole::owner, around.senderRole == MemberRole::admin};
}
