/*
 * Puts a trailing item beside the last line of a text if it fits there, or else on a row
 * underneath, together with an optional part below. Changes in the parts or in the width lead to
 * layOut(), which first finds the width it would like and then lets arrange() place everything and
 * derive the height. lastLine() tells arrange() where the text ends.
 */
#include "text_with_trailing.h"

#include "widgets/qt/scene.h"

namespace {

constexpr qreal s_gap = 8;                  // between the text's end and what trails it
constexpr qreal s_rowGap = 3;               // above a row of its own
constexpr qreal s_belowGap = 4;             // at most, above what is below
constexpr qreal s_fullBelow = 20;           // its height from which that gap is whole
constexpr qreal s_tolerance = 0.5;

RichText *findText(QQuickItem *item)
{
    // The item itself comes first, then its children in depth, and the first text found wins. The
    // item must not be null.
    if (auto *text = qobject_cast<RichText *>(item))
        return text;
    for (QQuickItem *child : item->childItems()) {
        if (RichText *text = findText(child))
            return text;
    }
    return nullptr;
}

// Also while the whole message is out of sight: its size must not change when it comes into view.
bool isWanted(const QQuickItem *item)
{
    return item && scene::isWanted(*item);
}

qreal implicitWidthOf(const QQuickItem *item)
{
    return isWanted(item) ? item->implicitWidth() : 0;
}

// Gives the item the width it wants, within the limit, and answers the size that it takes then.
QSizeF fit(QQuickItem *item, qreal limit)
{
    if (!isWanted(item))
        return {0, 0};
    // The limit can be negative when the trailing item leaves no room: 50 - 8 - 60 gives -18,
    // which counts as 0. The size is read afterwards, since the height may depend on the width.
    item->setWidth(std::min(item->implicitWidth(), std::max(limit, 0.0)));
    return item->size();
}

void place(QQuickItem *item, qreal x, qreal y)
{
    if (item)
        item->setPosition({x, y});
}

} // namespace

// The parts outlive this one for a moment, and tell that they are no longer seen.
TextWithTrailing::~TextWithTrailing()
{
    for (QQuickItem *part : {m_text.data(), m_trailing.data(), m_below.data()})
        forget(part);
}

void TextWithTrailing::forget(QQuickItem *part)
{
    if (!part)
        return;
    // The text inside the part has a connection of its own, so it is cut separately below.
    part->disconnect(this);
    if (RichText *text = findText(part))
        text->disconnect(this);
}

void TextWithTrailing::setMaximumInlineWidth(qreal width)
{
    if (width == m_maximumInlineWidth)
        return;
    m_maximumInlineWidth = width;
    layOut();
    emit partsChanged();
}

void TextWithTrailing::replace(QPointer<QQuickItem> &part, QQuickItem *item)
{
    if (part == item)
        return;
    forget(part);
    part = item;
    if (item) {
        item->setParentItem(this);
        // The width is left out, because fit() sets it itself.
        for (const auto change : {&QQuickItem::implicitWidthChanged, &QQuickItem::implicitHeightChanged,
                                  &QQuickItem::heightChanged, &QQuickItem::visibleChanged})
            connect(item, change, this, &TextWithTrailing::layOut);
    }
    // A text can break its lines differently while its size stays the same, and that moves the end
    // of its last line.
    if (RichText *text = item && &part == &m_text ? findText(item) : nullptr)
        connect(text, &RichText::laidOut, this, &TextWithTrailing::layOut);
    layOut();
    emit partsChanged();
}

void TextWithTrailing::componentComplete()
{
    QQuickItem::componentComplete();
    // Earlier calls returned at once, so this is the first layout that takes effect.
    layOut();
}

void TextWithTrailing::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    // The height is a result of the layout, so only a new width calls for another.
    if (now.width() != before.width())
        layOut();
}

void TextWithTrailing::layOut()
{
    // The flag is set last, only when the layout goes ahead. Parts that signal changes meanwhile
    // come back here and return, leaving the flag to the outer call.
    if (!isComponentComplete() || !m_text || std::exchange(m_isLayingOut, true))
        return;
    const qreal wanted = intrinsicWidth();
    setImplicitWidth(std::ceil(wanted));
    arrange(widthValid() ? width() : implicitWidth());
    m_isLayingOut = false;
}

qreal TextWithTrailing::intrinsicWidth() const
{
    const qreal text = implicitWidthOf(m_text), trailing = implicitWidthOf(m_trailing), below = implicitWidthOf(m_below);
    // With a maximum of 300 and a trailing width of 40, a text of 200 wants 248. A text of 280
    // would need 328, so it keeps 280 and the trailing item gets its own row. A text of 500 gets
    // 300.
    qreal wanted = text + s_gap + trailing;
    if (wanted > m_maximumInlineWidth)
        wanted = text >= m_maximumInlineWidth ? m_maximumInlineWidth : std::max(text, trailing);
    // The part below may have to share its row with the trailing item, so there is room for both,
    // up to the maximum.
    return below > 0 ? std::min(std::max(wanted, below + s_gap + trailing), m_maximumInlineWidth) : wanted;
}

void TextWithTrailing::arrange(qreal limit)
{
    // The text gets its width before lastLine() is asked, since the width decides where its lines
    // break.
    const QSizeF trailing = fit(m_trailing, limit), text = fit(m_text, limit);
    const auto last = lastLine();
    place(m_text, 0, 0);
    qreal trailingTop = 0, height = 0;
    // A last line that ends at 200 with a trailing width of 40 needs 248. The tolerance absorbs
    // fractions of a pixel.
    if (last && last->right + s_gap + trailing.width() <= limit + s_tolerance) {
        const qreal baseline = m_trailing ? m_trailing->baselineOffset() : 0;
        // Baselines are aligned if the trailing item has one, otherwise the bottoms. With
        // baselines at 36 and 11 it starts at 25, and it never starts above the top.
        trailingTop = std::max(0.0, baseline > 0 ? last->baseline - baseline : last->bottom - trailing.height());
        height = std::max(text.height(), trailing.height() + trailingTop);
        const qreal below = fit(m_below, limit).height();
        // A part below of height 10 gets a gap of 2, from 20 on the full 4, and a missing one adds
        // nothing.
        const qreal gap = s_belowGap * std::min(below / s_fullBelow, 1.0);
        place(m_below, 0, height + gap);
        height += gap + below;
    } else {
        const qreal top = text.height() + s_rowGap;
        const qreal below = fit(m_below, limit - s_gap - trailing.width()).height();
        const qreal row = std::max(trailing.height(), below);
        place(m_below, 0, top);
        // The part below hangs from the top of the shared row, and the trailing item stands on its
        // bottom. With the row at 43, heights of 24 and 14 put the trailing item at 53.
        trailingTop = top + row - trailing.height();
        height = top + row;
    }
    // In both cases it sits at the right edge of the limit, not right after the text.
    place(m_trailing, limit - trailing.width(), trailingTop);
    setImplicitHeight(std::ceil(height));
}

std::optional<RichText::LastLine> TextWithTrailing::lastLine() const
{
    const RichText *text = findText(m_text);
    auto last = text ? text->lastLine() : std::nullopt;
    if (last) {
        // The text may lie deeper inside m_text, so its measures are shifted to m_text's corner,
        // which arrange() puts at 0, 0.
        const QPointF corner = text->mapToItem(m_text, QPointF());
        last->right += corner.x();
        last->bottom += corner.y();
        last->baseline += corner.y();
    }
    return last;
}
