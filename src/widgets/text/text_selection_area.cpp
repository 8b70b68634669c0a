#include "text_selection_area.h"

#include "platform/clipboard.h"

#include <QQmlEngine>

namespace {

void collect(const QQuickItem &item, QList<RichText *> &texts)
{
    for (QQuickItem *child : item.childItems()) {
        if (!child->isVisible())
            continue;
        auto *text = qobject_cast<RichText *>(child);
        if (text && text->isSelectable())
            texts.append(text);
        else
            collect(*child, texts);
    }
}

} // namespace

TextSelectionArea::TextSelectionArea(QQuickItem *parent) : QQuickItem(parent)
{
    setFiltersChildMouseEvents(true);
}

TextSelectionArea *TextSelectionArea::around(const RichText &text)
{
    for (QQuickItem *item = text.parentItem(); item; item = item->parentItem()) {
        if (auto *area = qobject_cast<TextSelectionArea *>(item))
            return area;
    }
    return nullptr;
}

QList<RichText *> TextSelectionArea::texts() const
{
    QList<RichText *> found;
    collect(*this, found);
    const auto place = [this](RichText *text) {
        const QPointF corner = text->mapToItem(this, {});
        return std::pair(corner.y(), corner.x());
    };
    std::sort(found.begin(), found.end(), [&](RichText *a, RichText *b) { return place(a) < place(b); });
    return found;
}

TextSelectionArea::Place TextSelectionArea::placeAt(QPointF point, const QList<RichText *> &texts) const
{
    for (RichText *text : texts) {
        const QPointF inside = text->mapFromItem(this, point);
        if (inside.y() < text->height())
            return {text, text->positionAt(inside)};
    }
    return texts.isEmpty() ? Place() : Place{texts.last(), texts.last()->length()};
}

void TextSelectionArea::beginAt(QPointF point)
{
    clear();
    m_begin = placeAt(point, texts());
    forceActiveFocus();
}

void TextSelectionArea::extendTo(QPointF point)
{
    const QList<RichText *> all = texts();
    const Place end = placeAt(point, all);
    if (!end.text)
        return;
    // A list may have dropped the text where the selection began, once it was far away.
    Place begin = m_begin;
    if (!all.contains(begin.text.get()))
        begin = m_isBeginAbove ? Place{all.first(), 0} : Place{all.last(), all.last()->length()};
    else
        m_isBeginAbove = all.indexOf(begin.text.get()) < all.indexOf(end.text.get());
    select(all, begin, end);
}

void TextSelectionArea::select(const QList<RichText *> &texts, const Place &one, const Place &other)
{
    const auto order = [&](const Place &place) { return std::pair(texts.indexOf(place.text.get()), place.position); };
    const auto [first, last] = std::minmax({order(one), order(other)});
    const QList<QPointer<RichText>> before = std::exchange(m_selected, {});
    for (qsizetype i = first.first; i <= last.first; ++i) {
        texts[i]->select(i == first.first ? first.second : 0, i == last.first ? last.second : texts[i]->length());
        m_selected.append(texts[i]);
    }
    for (const QPointer<RichText> &text : before) {
        if (text && !m_selected.contains(text))
            text->select(0, 0);
    }
    emit selectionChanged();
}

void TextSelectionArea::selectWord(RichText &text, QPointF point)
{
    const auto [start, end] = text.wordAt(text.positionAt(point));
    m_begin = {&text, start};
    select({&text}, m_begin, {&text, end});
    forceActiveFocus();
}

void TextSelectionArea::selectAll()
{
    const QList<RichText *> all = texts();
    if (!all.isEmpty())
        select(all, {all.first(), 0}, {all.last(), all.last()->length()});
}

void TextSelectionArea::clear()
{
    if (m_selected.isEmpty())
        return;
    for (const QPointer<RichText> &text : std::exchange(m_selected, {})) {
        if (text)
            text->select(0, 0);
    }
    emit selectionChanged();
}

bool TextSelectionArea::hasSelection() const
{
    return !selectedText().isEmpty();
}

QString TextSelectionArea::selectedText() const
{
    QStringList lines;
    for (const QPointer<RichText> &text : m_selected) {
        const QString line = text ? text->selectedText() : QString();
        if (!line.isEmpty())
            lines.append(line);
    }
    return lines.join(u'\n');
}

void TextSelectionArea::copy()
{
    const QString text = selectedText();
    if (!text.isEmpty())
        engineObject<Clipboard>(qmlEngine(this))->setText(text);
}

bool TextSelectionArea::childMouseEventFilter(QQuickItem *, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress && static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton)
        clear();
    return false;
}

void TextSelectionArea::keyPressEvent(QKeyEvent *event)
{
    if (event->matches(QKeySequence::Copy))
        copy();
    else if (event->matches(QKeySequence::SelectAll))
        selectAll();
    else
        event->ignore();
}

void TextSelectionArea::focusOutEvent(QFocusEvent *event)
{
    if (event->reason() == Qt::MouseFocusReason || event->reason() == Qt::TabFocusReason)
        clear();
    QQuickItem::focusOutEvent(event);
}
