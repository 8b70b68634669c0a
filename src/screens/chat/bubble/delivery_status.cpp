/*
 * Picks the delivery sign of an own message and tells when a waiting text should change from the
 * check to the clock. Both answers rest on patience(), so they can't disagree about the moment.
 */
#include "delivery_status.h"

#include "utils/clock.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// What is left of the first seconds; a temporary id is minus the time of its making.
std::optional<milliseconds> patience(const Message &message)
{
    const bool hasMedia = !message.attachments.isEmpty() || message.honeycomb;
    if (message.status != MessageStatus::sending || hasMedia || !message.isTemporary())
        return {};
    // The id is negative, so the sum is the message's age: with id -1000000 at time 1002000 it is
    // 2000 ms old and 3000 ms are left.
    return 5000ms - milliseconds(Clock::current().now().toMSecsSinceEpoch() + message.id);
}

} // namespace

DeliveryStatus DeliveryStatus::of(const Message &message, bool isGroup, bool showsRead)
{
    const MessageStatus status = message.status;
    if (status == MessageStatus::failed)
        return {Failed, message.isTemporary()};
    if (!isGroup && status == MessageStatus::read && showsRead)
        return {Read};
    // A read message gets here when showsRead is false, and then looks merely delivered.
    if (!isGroup && (status == MessageStatus::delivered || status == MessageStatus::read))
        return {Double};
    const auto left = patience(message);
    return {left && *left <= 0ms ? Sign::Clock : Check};
}

QString DeliveryStatus::icon() const
{
    switch (sign) {
    case None:
        return {};
    case Failed:
        return u"error_outline"_s;
    case Read:
    case Double:
        return u"done_all"_s;
    case Clock:
        return u"access_time"_s;
    case Check:
        break;
    }
    return u"done"_s;
}

std::optional<milliseconds> untilClock(const Message &message)
{
    const auto left = patience(message);
    // Zero counts as run out, as it does in of().
    return left && *left > 0ms ? left : std::nullopt;
}
