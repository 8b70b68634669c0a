#include "message_places.h"

namespace {

// The lower limit holds where there is too little room.
qreal within(qreal value, qreal lowest, qreal highest)
{
    return std::max(lowest, std::min(value, highest));
}

} // namespace

QPointF MessagePlaces::menu(const QSizeF &window, const QPointF &pointer, int rows)
{
    constexpr qreal margin = 8, width = 280, reactions = 48, rowHeight = 36;
    const qreal height = rows * rowHeight + 8 + reactions;
    const bool opensLeft = pointer.x() + width > window.width() - margin;
    const bool opensUpwards = pointer.y() + height > window.height() - margin;
    return {within(pointer.x() - (opensLeft ? width : 0), margin, window.width() - width - margin),
            within(pointer.y() - (opensUpwards ? height : 0), margin, window.height() - height - margin)};
}

QPointF MessagePlaces::emojiPicker(const QSizeF &window, const QSizeF &card, const QPointF &pointer)
{
    constexpr qreal margin = 8, top = 52 + margin;          // below the chat's header
    const qreal above = pointer.y() - card.height() - margin;
    return {within(pointer.x(), margin, window.width() - card.width() - margin),
            within(above < top ? pointer.y() + margin : above, top, window.height() - card.height() - margin)};
}

QPointF MessagePlaces::deletion(const QSizeF &window, const QSizeF &card, const QRectF &bubble, bool isMine)
{
    if (bubble.isEmpty())
        return {(window.width() - card.width()) / 2, (window.height() - card.height()) / 2};
    constexpr qreal side = 12, top = 8;
    const qreal bottom = window.height() - 24;
    qreal y = bubble.bottom() + 6;
    if (y + card.height() > bottom)
        y = bubble.top() - card.height() - 6;
    if (y < top)
        y = std::min(bubble.bottom() - card.height() - 12, bottom - card.height());
    return {within(isMine ? bubble.right() - card.width() : bubble.left(), side, window.width() - card.width() - side),
            within(y, top, bottom - card.height())};
}
