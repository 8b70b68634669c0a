#include "message_order.h"

#include <cstdlib>
#include <vector>

int chronoCompare(const Message &a, const Message &b)
{
    if (a.isTemporary() != b.isTemporary() && a.userId != b.userId)
        return a.isTemporary() ? 1 : -1;
    if (a.createdAt != b.createdAt)
        return a.createdAt < b.createdAt ? -1 : 1;
    const qint64 left = std::abs(a.id);
    const qint64 right = std::abs(b.id);
    return left < right ? -1 : left > right;
}

// The standard sorts may leave the list when the order contradicts itself; this merge sort stays within it.
static void sortRange(MessagePtr *messages, qsizetype count, std::vector<MessagePtr> &buffer)
{
    if (count < 2)
        return;
    const qsizetype middle = count / 2;
    sortRange(messages, middle, buffer);
    sortRange(messages + middle, count - middle, buffer);
    if (chronoCompare(*messages[middle - 1], *messages[middle]) <= 0)
        return;
    buffer.assign(std::make_move_iterator(messages), std::make_move_iterator(messages + middle));
    qsizetype right = middle;
    for (qsizetype left = 0, to = 0; left < middle; ++to) {
        const bool isRightNext = right < count && chronoCompare(*messages[right], *buffer[left]) < 0;
        messages[to] = std::move(isRightNext ? messages[right++] : buffer[left++]);
    }
}

void sortMessages(MessageList &messages)
{
    std::vector<MessagePtr> buffer;
    sortRange(messages.data(), messages.size(), buffer);
}
