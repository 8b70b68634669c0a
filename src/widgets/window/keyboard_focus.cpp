#include "keyboard_focus.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QQuickWindow>

namespace {
// In the order of Tab; also the place where the focus is, whatever has it.
void collectStops(QQuickItem *item, const QQuickItem *focused, QList<QQuickItem *> &stops)
{
    if (!item->isVisible() || !item->isEnabled())
        return;
    if (item->activeFocusOnTab() || item == focused)
        stops.append(item);
    QList<QQuickItem *> children = item->childItems();
    if (item->parentItem() && item->parentItem()->inherits("QQuickItemView")) {     // lists and grids keep them as they were made
        std::stable_sort(children.begin(), children.end(), [](QQuickItem *one, QQuickItem *other) {
            return std::pair(one->y(), one->x()) < std::pair(other->y(), other->x());
        });
    }
    for (QQuickItem *child : std::as_const(children))
        collectStops(child, focused, stops);
}
}

void KeyboardFocus::watch(QQuickWindow &window)
{
    m_window = &window;
    window.installEventFilter(this);
    connect(&window, &QQuickWindow::activeFocusItemChanged, this, &KeyboardFocus::follow);
}

void KeyboardFocus::setCover(QQuickItem *cover)
{
    if (m_cover == cover)
        return;
    m_cover = cover;
    if (cover)
        keepCovered();
    else if (QQuickItem *below = std::exchange(m_focusBelow, nullptr))
        below->forceActiveFocus();
    emit coverChanged();
}

void KeyboardFocus::enclose(QQuickItem *item)
{
    release(item);
    m_enclosures.append(item);
}

bool KeyboardFocus::release(QQuickItem *item)
{
    const auto liesOver = [item](const QPointer<QQuickItem> &other) { return other && !item->isAncestorOf(other.data()); };
    const qsizetype place = m_enclosures.indexOf(item);
    const bool wasInFront = place >= 0 && std::none_of(m_enclosures.cbegin() + place + 1, m_enclosures.cend(), liesOver);
    m_enclosures.removeAll(item);
    return wasInFront;
}

bool KeyboardFocus::isEnclosed()
{
    return m_window && enclosure() != m_window->contentItem();
}

bool KeyboardFocus::hasDialog()
{
    m_enclosures.removeAll(nullptr);
    return !m_enclosures.isEmpty();
}

void KeyboardFocus::step(bool forward)
{
    setShown(true);
    QQuickItem *before = m_window->activeFocusItem();
    QList<QQuickItem *> stops;
    collectStops(enclosure(), before, stops);
    const int count = int(stops.size()), current = int(stops.indexOf(before));
    int place = current >= 0 ? current : forward ? count - 1 : 0;
    for (int tries = 0; tries < count; ++tries) {
        place = (place + (forward ? 1 : count - 1)) % count;
        stops[place]->forceActiveFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
        if (!before || m_window->activeFocusItem() != before)
            return;
        // It has sent the keyboard back, like what lies below a chat's lock, or a list to its row: on to the next one.
    }
}

bool KeyboardFocus::eventFilter(QObject *, QEvent *event)
{
    const bool isPointer = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin;
    if (isPointer) {
        setShown(false);
        finishWord(static_cast<const QPointerEvent &>(*event).points().constFirst().position());
    }
    if (isPointer || event->type() == QEvent::KeyRelease)
        m_isKeyMoving = false;
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto *key = static_cast<QKeyEvent *>(event);
    if (key->key() == Qt::Key_Escape) {     // held, it goes on through pages, but never through dialogs and menus
        m_isEscapeSpent = isEnclosed() || (m_isEscapeSpent && key->isAutoRepeat());
        if (m_isEscapeSpent && key->isAutoRepeat())
            return true;
    }
    constexpr int moving[] = {Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right, Qt::Key_Return, Qt::Key_Enter};
    m_isKeyMoving = std::find(std::begin(moving), std::end(moving), key->key()) != std::end(moving);
    const bool isTab = key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab;
    if (!isTab || key->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        return false;
    step(key->key() == Qt::Key_Tab && !(key->modifiers() & Qt::ShiftModifier));
    return true;
}

// What an input method still composes isn't part of the text yet, and a button may take that. Inside the text a press
// is the input method's.
void KeyboardFocus::finishWord(QPointF press)
{
    const QQuickItem *text = m_window->activeFocusItem();
    bool isInText = text && text->contains(text->mapFromScene(press));
    for (const QQuickItem *view = text; isInText && view; view = view->parentItem())
        isInText = !view->clip() || view->contains(view->mapFromScene(press));
    if (!isInText)
        QGuiApplication::inputMethod()->commit();
}

void KeyboardFocus::setShown(bool shown)
{
    if (std::exchange(m_isShown, shown) != shown)
        emit isShownChanged();
}

void KeyboardFocus::follow()
{
    if (m_isKeyMoving)
        setShown(true);
    keepCovered();
}

void KeyboardFocus::keepCovered()
{
    if (!m_cover || !m_window)
        return;
    QQuickItem *focused = m_window->activeFocusItem();
    if (!focused || focused == m_cover || m_cover->isAncestorOf(focused))
        return;
    const QPointer<QQuickItem> below = focused->isAncestorOf(m_cover) ? m_focusBelow.data() : focused;
    m_cover->forceActiveFocus();
    m_focusBelow = below;                   // and not what had the focus on its way
}

QQuickItem *KeyboardFocus::enclosure()
{
    if (m_cover)
        return m_cover;
    m_enclosures.removeAll(nullptr);
    return m_enclosures.isEmpty() ? m_window->contentItem() : m_enclosures.constLast().data();
}
