/*
 * Works out where menus, cards and a lifted bubble lie in the window, from nothing but the sizes
 * and places it is given; no state is kept. Each method first picks a side of the pointer or the
 * bubble, changes it where room is short, and then keeps the result inside the margins. What
 * belongs to a bubble lines up with its right edge for one's own messages, else with its left.
 */
#include "message_places.h"

#include "message_menu_item.h"

namespace {

// The lower limit holds where there is too little room.
qreal within(qreal value, qreal lowest, qreal highest)
{
    // std::clamp won't do, as it is undefined when highest is below lowest.
    return std::max(lowest, std::min(value, highest));
}

// What most menus have is 268 high; the rest comes on top of that.
qreal usualHeight(const QVariantList &items)
{
    using Item = MessageMenuItem;
    static const QSet<Item::Action> further{Item::Share, Item::Save, Item::Open, Item::Report, Item::Edit, Item::ShowReaders, Item::CopyMedia};
    // Share and Save together give 268 + 88 = 356. A variant that holds no menu item yields a
    // default one, whose action is Copy, and adds nothing.
    return 268 + 44 * std::count_if(items.begin(), items.end(), [](const QVariant &item) { return further.contains(item.value<Item>().action); });
}

} // namespace

QPointF MessagePlaces::menu(const QSizeF &window, const QPointF &pointer, int rows)
{
    constexpr qreal margin = 8, width = 280, reactions = 48, rowHeight = 36;
    // Ten rows make 360 + 8 + 48 = 416. In a window 800 high with the pointer at 500 that would
    // end at 916, past 792, so the menu opens upwards from 84.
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
    // Neither below nor above the bubble is there room, so the card covers the bubble's lower end.
    if (y < top)
        y = std::min(bubble.bottom() - card.height() - 12, bottom - card.height());
    return {within(isMine ? bubble.right() - card.width() : bubble.left(), side, window.width() - card.width() - side),
            within(y, top, bottom - card.height())};
}

QRectF MessagePlaces::unpressed(const QRectF &bubble, qreal scale, bool isMine)
{
    // Undoes the scale, which must not be 0: 190 wide at 0.95 was 200. The outer edge and the
    // vertical centre stay where they are.
    const QSizeF size = bubble.size() / scale;
    return {{isMine ? bubble.right() - size.width() : bubble.left(), bubble.center().y() - size.height() / 2}, size};
}

LiftedPlaces MessagePlaces::lifted(const QSizeF &window, const QRectF &bubble, bool isMine, const QSizeF &menu, const QVariantList &items)
{
    constexpr qreal margin = 12, gap = 8, reactions = 52, leastHeight = 80;
    const qreal end = window.height() - margin;
    // In a window 800 high with a usual menu the bubble may lie between 72 and 512. That leaves
    // 440, so one 880 high is shown at half its size.
    const qreal highest = margin + reactions + gap, lowest = end - usualHeight(items) - gap;
    const qreal room = std::max(lowest - highest, leastHeight);
    const QSizeF size = bubble.size() * (bubble.height() > room ? room / bubble.height() : 1);
    QRectF target({isMine ? bubble.right() - size.width() : bubble.left(), within(bubble.top(), highest, lowest - size.height())}, size);

    // The real menu may be higher than usualHeight reckoned. The bubble then moves up by what is
    // missing, as far as the emoji above it allow, and what still doesn't fit is cut from the
    // menu's height below.
    const qreal overflow = target.bottom() + gap + menu.height() - end;
    const qreal roomAbove = target.top() - highest - 4;
    target.translate(0, -std::max(0.0, std::min(overflow, roomAbove)));

    const qreal left = within(isMine ? target.right() - menu.width() : target.left(), margin, window.width() - menu.width() - margin);
    const qreal top = target.bottom() + gap;
    return {target, {left, top, menu.width(), std::min(menu.height(), end - top)}, target.top() - gap - reactions};
}
