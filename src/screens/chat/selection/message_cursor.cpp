#include "message_cursor.h"

#include "screens/chat/bubble/message_row_item.h"
#include "screens/chat/list/conversation_list.h"
#include "screens/chat/menu/message_commands.h"
#include "theme/motion.h"

MessageCursor::MessageCursor(ConversationList &list, ConversationMessages &messages) : m_list(list), m_messages(messages)
{
    connect(&list, &ConversationList::shown, this, &MessageCursor::follow);
}

// A message that was sent meanwhile has got another id, in the same row.
void MessageCursor::follow()
{
    if (m_messageId == 0 || m_list.displayed().indexOf(m_messageId) >= 0)
        return;
    const QQuickItem *item = m_bubble;
    while (item && !qobject_cast<const MessageRowItem *>(item))
        item = item->parentItem();
    const auto *row = qobject_cast<const MessageRowItem *>(item);
    const qint64 id = row && row->message() ? row->message()->id : 0;
    if (m_list.displayed().indexOf(id) >= 0)
        m_messageId = id;
    else
        leave();
}

QQuickItem *MessageCursor::bubbleOf(qint64 messageId) const
{
    const QQuickItem *row = m_list.view()->rowItem(messageId);
    return row && row->height() > 0 ? row->findChild<QQuickItem *>(QStringLiteral("bubble%1").arg(messageId)) : nullptr;
}

void MessageCursor::enter()
{
    if (!m_list.view())
        return;
    const QList<EndlessList::BuiltRow> rows = m_list.view()->builtRows();
    const auto isSeen = [this](const EndlessList::BuiltRow &row) { return row.rect.top() < m_list.view()->bottomLine() && bubbleOf(row.id); };
    const auto newest = std::find_if(rows.rbegin(), rows.rend(), isSeen);
    if (newest != rows.rend())
        moveTo(newest->id);
}

void MessageCursor::leave()
{
    m_messageId = 0;
    m_bubble = nullptr;
    emit moved();
}

void MessageCursor::step(bool isUp)
{
    if (!m_bubble) {
        enter();
        return;
    }
    QList<EndlessList::BuiltRow> rows = m_list.view()->builtRows();
    if (isUp)
        std::reverse(rows.begin(), rows.end());
    const auto current = std::find_if(rows.begin(), rows.end(), [this](const auto &row) { return row.id == m_messageId; });
    if (current == rows.end())
        return;
    const auto next = std::find_if(current + 1, rows.end(), [this](const auto &row) { return bubbleOf(row.id); });
    if (next != rows.end())
        moveTo(next->id);
}

void MessageCursor::moveTo(qint64 messageId)
{
    constexpr qreal gap = 8;
    m_messageId = messageId;
    m_bubble = bubbleOf(messageId);
    emit moved();
    EndlessList &view = *m_list.view();
    const QRectF place = view.rowRect(messageId);
    const qreal above = view.topLine() + gap - place.top(), below = place.bottom() + gap - view.bottomLine();
    if (above > 0 || below > 0)
        view.animateTo(view.offset() + (above > 0 ? above : -below), Motion::ms(150), QEasingCurve::OutCubic);
}

void MessageCursor::act()
{
    if (!m_bubble)
        return;
    if (m_messages.selection().isActive()) {
        m_messages.toggleSelection(m_messageId);
        return;
    }
    auto *row = qobject_cast<MessageRowItem *>(m_list.view()->rowItem(m_messageId));
    const QPointF middle(m_bubble->width() / 2, std::min(m_bubble->height() / 2, 40.0));
    emit m_messages.commands()->menuWanted(row, m_bubble, m_bubble->mapToScene(middle));
}
