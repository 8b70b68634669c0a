#pragma once

#include "utils/clock.h"

#include <QHash>

#include <optional>
#include <vector>

// The order in which chats were last shown, and how it has just changed. Around the moment when the window goes and
// comes back, rows don't move.
class ChatOrder
{
public:
    void publishOrder(const std::vector<qint64> &chatIds);
    std::optional<int> indexOf(qint64 chatId) const;
    // By how many rows the chat went up in a change of this very moment; none when it did not move.
    std::optional<int> justMovedBy(qint64 chatId) const;

    void beQuiet(bool holdsRows);                       // for a while from now on
    bool isQuiet() const { return Clock::current().elapsed() < m_quietUntil; }
    bool holdsRows() const { return m_holdsRows; }      // at their old places until the quiet ends; else they jump
    milliseconds quietUntil() const { return m_quietUntil; }
    int length() const { return m_length; }             // -1 before anything was shown

private:
    std::vector<qint64> m_ids;
    QHash<qint64, int> m_order;
    QHash<qint64, int> m_previous;
    milliseconds m_changedAt{-1000};
    milliseconds m_quietUntil{0};
    bool m_holdsRows = false;
    int m_length = -1;
};
