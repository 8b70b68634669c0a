/*
 * Remembers the last two orders of the chat list, so that rows can tell how far they have just
 * moved. A new order replaces the previous one and stamps the time; questions about moves are
 * answered from both for 150 ms.
 */
#include "chat_order.h"

#include "utils/debug_log_service.h"

using namespace std::chrono_literals;

void ChatOrder::publishOrder(const std::vector<qint64> &chatIds)
{
    // Set before the comparison, so that a first, empty list still turns the length from -1 to 0.
    m_length = int(chatIds.size());
    if (chatIds == m_ids)
        return;
    QHash<qint64, int> order;
    order.reserve(qsizetype(chatIds.size()));
    int moved = 0;
    for (int index = 0; index < int(chatIds.size()); ++index) {
        const qint64 id = chatIds[size_t(index)];
        order.insert(id, index);
        // A new chat counts as moved too, because its old place reads as -1.
        if (m_order.value(id, -1) != index)
            ++moved;
    }
    DebugLogService::general(QStringLiteral("chatlist order changed: %1→%2 rows, moved=%3 quiet=%4 hold=%5")
                                 .arg(m_order.size()).arg(order.size()).arg(moved)
                                 .arg(QVariant(isQuiet()).toString(), QVariant(m_holdsRows).toString()));
    m_previous = std::exchange(m_order, order);
    m_ids = chatIds;
    m_changedAt = Clock::current().elapsed();
}

std::optional<int> ChatOrder::indexOf(qint64 chatId) const
{
    const auto found = m_order.find(chatId);
    return found == m_order.end() ? std::nullopt : std::optional(*found);
}

std::optional<int> ChatOrder::justMovedBy(qint64 chatId) const
{
    // When the number of chats has changed, no move is reported.
    if (m_previous.isEmpty() || m_previous.size() != m_order.size() || Clock::current().elapsed() - m_changedAt > 150ms)
        return {};
    const auto before = m_previous.find(chatId), now = m_order.find(chatId);
    if (before == m_previous.end() || now == m_order.end() || *before == *now)
        return {};
    // Positive means up: from row 5 to row 2 gives 3.
    return *before - *now;
}

void ChatOrder::beQuiet(bool holdsRows)
{
    m_quietUntil = Clock::current().elapsed() + 900ms;
    m_holdsRows = holdsRows;
}
