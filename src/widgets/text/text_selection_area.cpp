/*
 * Keeps one selection across many texts, even while a list drops some and makes them anew. texts()
 * gathers the selectable ones in reading order, placeAt() turns a point into a text and a
 * position, and select() spreads a range over them as parts. A part remembers its row, range and
 * words, so selectedText() can still answer for a text that is gone, and restore() can give the
 * range to its successor. follow() repeats this when the pointer or the texts have moved.
 */
#include "text_selection_area.h"

#include "platform/clipboard.h"

#include <QQmlEngine>

namespace {

// isComponentComplete() is protected in QQuickItem. A pointer to it may be taken through a derived
// class, yet it has the type of a QQuickItem member and so works on items of other classes.
class AnyItem : public QQuickItem
{
public:
    static bool isComplete(const QQuickItem &item) { return (item.*&AnyItem::isComponentComplete)(); }
};

// Also what a list hides because it is out of sight, but for rows that it is still making: they have no place yet.
void collect(const QQuickItem &item, QList<RichText *> &texts)
{
    for (QQuickItem *child : item.childItems()) {
        if (!AnyItem::isComplete(*child))
            continue;
        auto *text = qobject_cast<RichText *>(child);
        // The search ends at a selectable text, but goes on inside one that isn't selectable.
        if (text && text->isSelectable())
            texts.append(text);
        else
            collect(*child, texts);
    }
}

QVariant rowOf(const RichText &text)
{
    // The nearest ancestor with an id wins. Texts outside such rows share an invalid id, so
    // restore() tells them apart by their whole text alone.
    for (const QQuickItem *item = text.parentItem(); item; item = item->parentItem()) {
        if (const QVariant id = item->property("recordId"); id.isValid())
            return id;
    }
    return {};
}

} // namespace

TextSelectionArea::TextSelectionArea(QQuickItem *parent) : QQuickItem(parent)
{
    // Presses on children arrive through the filter, those between them through mousePressEvent().
    setFiltersChildMouseEvents(true);
    setAcceptedMouseButtons(Qt::LeftButton);
}

TextSelectionArea *TextSelectionArea::around(const QQuickItem &item)
{
    for (QQuickItem *parent = item.parentItem(); parent; parent = parent->parentItem()) {
        if (auto *area = qobject_cast<TextSelectionArea *>(parent))
            return area;
    }
    return nullptr;
}

QList<RichText *> TextSelectionArea::texts() const
{
    QList<RichText *> found;
    collect(*this, found);
    const auto place = [this](RichText *text) {
        // The texts have different parents, so their corners are compared in the area's
        // coordinates: by height first, and from left to right where the tops are equal.
        const QPointF corner = text->mapToItem(this, QPointF());
        return std::pair(corner.y(), corner.x());
    };
    std::sort(found.begin(), found.end(), [&](RichText *a, RichText *b) { return place(a) < place(b); });
    return found;
}

TextSelectionArea::Place TextSelectionArea::placeAt(QPointF point, const QList<RichText *> &texts) const
{
    for (RichText *text : texts) {
        const QPointF inside = text->mapFromItem(this, point);
        // The first text that ends below the point takes it. With texts at 0 to 20 and 30 to 50, a
        // point at 25 is 5 above the second and gives its position 0.
        if (inside.y() < text->height())
            return {text, text->positionAt(inside)};
    }
    return texts.isEmpty() ? Place() : Place{texts.last(), texts.last()->length()};
}

void TextSelectionArea::beginAt(QPointF point)
{
    // Must come before m_begin is set, because it resets it.
    clear();
    m_begin = placeAt(point, texts());
    forceActiveFocus();
}

void TextSelectionArea::follow()
{
    // The empty list leaves the end without a text, so a call while nothing is being selected does
    // nothing.
    const QList<RichText *> all = m_isSelecting ? texts() : QList<RichText *>();
    const Place end = placeAt(m_pointer, all);
    if (!end.text)
        return;
    matchParts(all);
    // Only the text was forgotten, while the position stays. If the outermost part on that side
    // has a text again, the selection goes on from there.
    if (!m_begin.text && !m_parts.isEmpty())
        m_begin.text = (m_isBeginAbove ? m_parts.first() : m_parts.last()).text;
    if (m_begin.text) {
        // Noted while both ends are known, for the time when the list has dropped the text of the
        // beginning.
        m_isBeginAbove = all.indexOf(m_begin.text.get()) < all.indexOf(end.text.get());
        select(all, m_begin, end);
        return;
    }
    // The list has dropped the text where the selection began, and maybe others after it.
    QList<Part> far;
    // select() rebuilds the parts from texts that exist, so those without one are set aside and
    // joined on again at their side. If rows 1 and 2 are gone and the pointer is in row 6, rows 3
    // to 6 are selected and the first two parts go in front.
    std::copy_if(m_parts.begin(), m_parts.end(), std::back_inserter(far), [](const Part &part) { return !part.text; });
    select(all, m_isBeginAbove ? Place{all.first(), 0} : Place{all.last(), all.last()->length()}, end);
    m_parts = m_isBeginAbove ? far + m_parts : m_parts + far;
}

// A row that the list makes anew is there before it says so.
void TextSelectionArea::matchParts(const QList<RichText *> &texts)
{
    // A text may still exist without being among the selectable ones, so a pointer that isn't null
    // isn't enough.
    if (!texts.contains(m_begin.text.get()))
        m_begin.text = nullptr;
    for (Part &part : m_parts) {
        if (!texts.contains(part.text.get()))
            part.text = nullptr;
    }
    for (RichText *text : texts) {
        // Comes after the loop above, as restore() only considers parts without a text.
        if (std::none_of(m_parts.begin(), m_parts.end(), [text](const Part &part) { return part.text == text; }))
            restore(*text);
    }
}

void TextSelectionArea::select(const QList<RichText *> &texts, const Place &one, const Place &other)
{
    // Places compare by text first, then by position, so the direction of the drag doesn't matter:
    // from (2, 5) to (0, 9) selects text 0 from 9, text 1 whole and text 2 up to 5. Both places
    // must be in `texts`, or the index is -1.
    const auto order = [&](const Place &place) { return std::pair(texts.indexOf(place.text.get()), place.position); };
    const auto [first, last] = std::minmax({order(one), order(other)});
    const QList<Part> before = std::exchange(m_parts, {});
    for (qsizetype i = first.first; i <= last.first; ++i) {
        RichText &text = *texts[i];
        const int start = i == first.first ? first.second : 0, end = i == last.first ? last.second : text.length();
        text.select(start, end);
        m_parts.append({&text, rowOf(text), text.text(), start, end, text.selectedText(), text.endsLine()});
    }
    // Texts that have fallen out of the range lose their selection.
    for (const Part &part : before) {
        const auto isSame = [&part](const Part &now) { return now.text == part.text; };
        if (part.text && std::none_of(m_parts.begin(), m_parts.end(), isSame))
            part.text->select(0, 0);
    }
    emit selectionChanged();
}

void TextSelectionArea::restore(RichText &text)
{
    if (m_parts.isEmpty())
        return;
    const QVariant row = rowOf(text);
    const auto part = std::find_if(m_parts.begin(), m_parts.end(), [&](const Part &part) {
        // The whole text must match too: it tells several texts of a row apart, and keeps start
        // and end valid for the new one.
        return !part.text && part.row == row && part.wholeText == text.text();
    });
    if (part == m_parts.end())
        return;
    part->text = &text;
    text.select(part->start, part->end);
}

void TextSelectionArea::selectWord(RichText &text, QPointF point)
{
    m_press.reset();                        // a hand that trembles now selects nothing else
    const auto [start, end] = text.wordAt(text.positionAt(point));
    select({&text}, {&text, start}, {&text, end});
    forceActiveFocus();
    offerToMiddleButton();
}

void TextSelectionArea::selectAll()
{
    const QList<RichText *> all = texts();
    if (!all.isEmpty())
        select(all, {all.first(), 0}, {all.last(), all.last()->length()});
}

void TextSelectionArea::clear()
{
    m_begin = {};
    if (m_parts.isEmpty())
        return;
    // The parts are taken out first, so whoever hears selectionChanged() finds none left.
    for (const Part &part : std::exchange(m_parts, {})) {
        if (part.text)
            part.text->select(0, 0);
    }
    emit selectionChanged();
}

bool TextSelectionArea::selectsIn(const QQuickItem &item) const
{
    return std::any_of(m_parts.begin(), m_parts.end(), [&item](const Part &part) {
        return part.text && item.isAncestorOf(part.text) && !part.text->selectedText().isEmpty();
    });
}

QString TextSelectionArea::selectedText() const
{
    QString selected;
    bool endsLine = false;
    for (const Part &part : m_parts) {
        const QString text = part.text ? part.text->selectedText() : part.selectedText;
        if (text.isEmpty())
            continue;
        // The break waits for the next text with content, so none trails at the end. "a" and "b"
        // give "ab" if the first doesn't end its line, and two lines if it does.
        if (endsLine)
            selected += u'\n';
        selected += text;
        endsLine = part.endsLine;
    }
    return selected;
}

void TextSelectionArea::copy()
{
    const QString text = selectedText();
    if (!text.isEmpty())
        engineObject<Clipboard>(qmlEngine(this))->setText(text);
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
    // Other reasons, such as a menu that opens or a change of window, keep the selection.
    if (event->reason() == Qt::MouseFocusReason || event->reason() == Qt::TabFocusReason)
        clear();
    QQuickItem::focusOutEvent(event);
}
