#include "keyboard_focus.h"

#include <QKeyEvent>
#include <QQuickWindow>

void KeyboardFocus::watch(QQuickWindow &window)
{
    m_window = &window;
    window.installEventFilter(this);
}

void KeyboardFocus::enclose(QQuickItem *item)
{
    release(item);
    m_enclosures.append(item);
}

void KeyboardFocus::release(QQuickItem *item)
{
    m_enclosures.removeAll(item);
}

void KeyboardFocus::step(bool forward)
{
    setShown(true);
    QQuickItem *within = enclosure();
    QQuickItem *start = m_window->activeFocusItem();
    if (!start || !(start == within || within->isAncestorOf(start)))
        start = within;
    // The chain runs through the whole window and comes round to where it began.
    QQuickItem *next = start;
    do {
        next = next->nextItemInFocusChain(forward);
        if (next && next != within && within->isAncestorOf(next)) {
            next->forceActiveFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
            return;
        }
    } while (next && next != start);
}

bool KeyboardFocus::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin)
        setShown(false);
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto *key = static_cast<QKeyEvent *>(event);
    const bool isTab = key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab;
    if (!isTab || key->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        return false;
    step(key->key() == Qt::Key_Tab && !(key->modifiers() & Qt::ShiftModifier));
    return true;
}

void KeyboardFocus::setShown(bool shown)
{
    if (std::exchange(m_isShown, shown) != shown)
        emit isShownChanged();
}

QQuickItem *KeyboardFocus::enclosure()
{
    m_enclosures.removeAll(nullptr);
    return m_enclosures.isEmpty() ? m_window->contentItem() : m_enclosures.constLast().data();
}
