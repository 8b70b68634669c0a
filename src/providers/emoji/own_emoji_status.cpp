#include "own_emoji_status.h"

#include "providers/account/auth_provider.h"
#include "services/emoji/emoji_status_registry.h"
#include "services/emoji/emoji_status_service.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

QCoro::Task<OwnEmojiStatus::Answer> OwnEmojiStatus::set(std::optional<EmojiStatus> emoji, std::optional<qint64> seconds)
{
    const std::optional<qint64> id = emoji ? std::optional(emoji->id) : std::nullopt;
    const int change = ++m_asked;
    const std::optional<EmojiStatus> answered = co_await m_service.setMine(id, seconds);
    const bool isOver = answered && answered->isExpired();
    if (!m_auth.user())
        co_return Answer::Agrees;
    if (emoji) {
        emoji->expiresAt.reset();
        if (seconds)
            emoji->expiresAt = Clock::current().now().addSecs(*seconds);
    }
    if (change > m_answered) {
        m_answered = change;
        show(answered && !isOver ? answered : emoji);
    }

    const auto text = [](const std::optional<qint64> &number) { return number ? QString::number(*number) : QStringLiteral("null"); };
    const QString expiry = answered && answered->expiresAt ? json::toIsoUtc(*answered->expiresAt) : QStringLiteral("null");
    DebugLogService::general(QStringLiteral("emoji status set: chosen=%1 server=%2 expires=%3")
                                 .arg(text(id), text(answered ? std::optional(answered->id) : std::nullopt), expiry));
    co_return isOver ? Answer::IsOver : emoji && !answered ? Answer::SaysNothing : Answer::Agrees;
}

void OwnEmojiStatus::show(const std::optional<EmojiStatus> &status)
{
    User me = *m_auth.user();
    me.emojiStatus = status;
    m_auth.updateUser(me);
    m_registry.note(me.id, status);
}
