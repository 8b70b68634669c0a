#include "post_places.h"

namespace {

constexpr qreal topLimit = 64;
constexpr qreal margin = 12;
constexpr qreal menuWidth = 180;
constexpr qreal barRoom = 56;               // the emoji, and a gap

qreal within(qreal value, qreal least, qreal most)          // in a tiny window these cross
{
    return std::max(least, std::min(value, most));
}

} // namespace

qreal PostPlaces::barTop(QSizeF window, QRectF bubble)
{
    return within(bubble.top() > 100 ? bubble.top() - 52 : bubble.bottom() + 4, 60, window.height() - 80);
}

QPointF PostPlaces::menu(QSizeF window, QRectF bubble, const ShownPost &post)
{
    const qreal left = within(bubble.left(), margin, window.width() - menuWidth - margin);
    const qreal height = 44 * (2 + !post.text.isEmpty() + post.hasImageUrl()) + 8, bottomLimit = window.height() - margin;
    if (bottomLimit - (bubble.bottom() + 8) >= height)
        return {left, std::max(bubble.bottom() + 8, topLimit)};
    if (bubble.top() - 8 - topLimit >= height)
        return {left, bubble.top() - height - 8};
    return {left, std::max(bottomLimit - height, topLimit)};
}

// Without room above the menu they stand below it, and not over its first row.
qreal PostPlaces::menuBarTop(qreal menuTop, qreal menuHeight)
{
    return menuTop - barRoom >= topLimit ? menuTop - barRoom : menuTop + menuHeight + 4;
}
