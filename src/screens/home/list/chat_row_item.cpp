/*
 * Keeps the state that the list sets on a row and emits a signal only when a value really changes,
 * which spares QML needless updates.
 */
#include "chat_row_item.h"

void ChatRowItem::setSelected(bool isSelected)
{
    if (std::exchange(m_isSelected, isSelected) != isSelected)
        emit selectedChanged();
}

void ChatRowItem::setCurrent(bool isCurrent)
{
    if (std::exchange(m_isCurrent, isCurrent) != isCurrent)
        emit currentChanged();
}

void ChatRowItem::setLast(bool isLast)
{
    if (std::exchange(m_isLast, isLast) != isLast)
        emit lastChanged();
}

void ChatRowItem::setChatId(qint64 chatId)
{
    if (std::exchange(m_chatId, chatId) != chatId)
        emit chatIdChanged();
}

void ChatRowItem::setRising(bool isRising)
{
    if (std::exchange(m_isRising, isRising) == isRising)
        return;
    // Siblings have z 0 by default, so a rising row is drawn over those it passes.
    setZ(isRising ? 1 : 0);
    emit risingChanged();
}
