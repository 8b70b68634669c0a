/*
 * Builds the title from two trimmed parts: the setters and reset() change them, and apply() joins
 * them and emits changed() only when the result differs.
 */
#include "window_title_service.h"

void WindowTitleService::setActiveChatTitle(const QString &title)
{
    set(m_activeChatTitle, title);
}

void WindowTitleService::setMyName(const QString &name)
{
    set(m_myName, name);
}

void WindowTitleService::reset()
{
    // Both parts go before apply() runs, so listeners hear of one change at most.
    m_activeChatTitle.clear();
    m_myName.clear();
    apply();
}

void WindowTitleService::set(QString &part, const QString &text)
{
    const QString trimmed = text.trimmed();
    if (trimmed == part)
        return;
    part = trimmed;
    apply();
}

void WindowTitleService::apply()
{
    const QString base = m_myName.isEmpty() ? QString("KOLTA") : m_myName;
    const QString title = m_activeChatTitle.isEmpty() ? base : m_activeChatTitle + " @ " + base;
    // The new title is stored before the signal, so a slot that asks title() gets it.
    if (std::exchange(m_title, title) != title)
        emit changed();
}
