#include "preview_order.h"

// A temporary id is the moment of writing, negated; the shown time may have been moved. The service knows whole seconds.
static qint64 secondOf(const Message &message)
{
    return message.isTemporary() ? -message.id / 1000 : message.createdAt.toSecsSinceEpoch();
}

bool isAhead(const Message &preview, const Message &message)
{
    // A temporary message and what has become of it are one, whichever clock is ahead.
    const bool hasArrived = preview.isTemporary() && !preview.clientOpId().isEmpty()
        && preview.clientOpId() == message.clientOpId();
    if (hasArrived || preview.id == message.id)
        return false;
    if (preview.isTemporary() != message.isTemporary() && preview.userId != message.userId)
        return secondOf(preview) > secondOf(message);
    return chronoCompare(preview, message) > 0;
}

MessagePtr newestReadable(const MessageList &messages, const std::function<bool(qint64 messageId)> &isGone)
{
    MessagePtr newest;
    for (auto place = messages.rbegin(); place != messages.rend(); ++place) {
        const MessagePtr &message = *place;
        // All of them: where this machine's clock is slow, an unsent one may have older ones below it.
        if (!message->isSystem() && (!newest || isAhead(*message, *newest)) && !isGone(message->id))
            newest = message;
    }
    return newest;
}
