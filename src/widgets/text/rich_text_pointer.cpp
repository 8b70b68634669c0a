/*
 * Turns the pointer's doings on one text into clicks, cursor shapes and a selected range. A click
 * counts when press and release find the same run, and then reveals hidden text or activates a
 * link. Selecting is led by the surrounding TextSelectionArea, which asks positionAt() and
 * wordAt() for places and sets the range through select().
 */
#include "rich_text.h"

#include "text_selection_area.h"

#include <QCursor>
#include <QTextCursor>

void RichText::setSelectable(bool isSelectable)
{
    if (isSelectable == m_isSelectable)
        return;
    m_isSelectable = isSelectable;
    updatePointer();
    emit selectableChanged();
}

void RichText::updatePointer()
{
    const bool answers = std::any_of(m_runs.begin(), m_runs.end(), [this](const TextRun &run) { return answersClick(&run); });
    setAcceptHoverEvents(answers);
    setAcceptedMouseButtons(answers || m_isSelectable ? Qt::LeftButton : Qt::NoButton);
    showPointer(false);
}

void RichText::showPointer(bool isOverLink)
{
    const Qt::CursorShape shape = isOverLink ? Qt::PointingHandCursor : m_isSelectable ? Qt::IBeamCursor : Qt::ArrowCursor;
    if (shape == Qt::ArrowCursor)
        unsetCursor();
    else if (cursor().shape() != shape)
        setCursor(shape);
}

int RichText::positionAt(QPointF point) const
{
    // Above the text counts as its beginning and below it as its end, so an area can pass points
    // outside and still get a place.
    if (point.y() < 0)
        return 0;
    if (point.y() >= m_document.size().height())
        return length();
    return m_document.documentLayout()->hitTest(point, Qt::FuzzyHit);
}

std::pair<int, int> RichText::wordAt(int position) const
{
    QTextCursor cursor(const_cast<QTextDocument *>(&m_document));
    cursor.setPosition(position);
    cursor.select(QTextCursor::WordUnderCursor);
    return {cursor.selectionStart(), cursor.selectionEnd()};
}

const TextRun *RichText::runAt(QPointF point) const
{
    const TextRun *found = nullptr;
    forEachFragment(m_document, [&](const TextFragment &fragment) {
        // The walk doesn't stop at a match, so on an edge that two fragments share the later one
        // wins.
        if (fragment.rect().contains(point))
            found = &runOf(fragment);
    });
    return found;
}

void RichText::select(int start, int end)
{
    if (m_selectionStart == start && m_selectionEnd == end)
        return;
    m_selectionStart = start;
    m_selectionEnd = end;
    update();
}

QString RichText::selectedText() const
{
    const QString text = textWithEmoji(m_document, m_selectionStart, m_selectionEnd).remove(CodeMargin);
    const QString rest = m_runs.isEmpty() ? QString() : m_runs.constLast().rest;
    // A selection up to the end gets the last run's `rest` in place of its shown text: with "…"
    // shown and "lo" as rest, "hel…" becomes "hello".
    const bool isWithRest = !rest.isEmpty() && !text.isEmpty() && m_selectionEnd == length();
    return isWithRest ? text.chopped(m_runs.constLast().text.size()) + rest : text;
}

void RichText::hoverMoveEvent(QHoverEvent *event)
{
    showPointer(answersClick(runAt(event->position())));
    event->ignore();
}

void RichText::mousePressEvent(QMouseEvent *event)
{
    event->setAccepted(m_isSelectable || answersClick(runAt(event->position())));
    if (event->isAccepted())
        m_press = event->position();
}

void RichText::mouseReleaseEvent(QMouseEvent *event)
{
    // The press is used up here. Runs are compared by address, so two runs with the same link
    // still count as different.
    const auto press = std::exchange(m_press, std::nullopt);
    const TextRun *run = press ? runAt(event->position()) : nullptr;
    if (!answersClick(run) || run != runAt(*press))
        return;
    if (isHidden(*run))
        setRevealed(true);
    else
        emit linkActivated(run->link);
}

void RichText::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (TextSelectionArea *area = m_isSelectable ? TextSelectionArea::around(*this) : nullptr)
        area->selectWord(*this, event->position());
}

void RichText::mouseUngrabEvent()
{
    // An area that grabs the mouse to select ends up here, so a drag released over a link doesn't
    // open it.
    m_press.reset();
}
