/*
 * Mirrors from the security provider whether a chat has its own PIN and is locked; lock() just
 * asks the provider and leaves m_isLocked for refresh() to update.
 */
#include "chat_lock.h"

#include "providers/account/security_provider.h"
#include "providers/session_providers.h"

void ChatLock::lock()
{
    if (!m_isLocked)
        providers().security.lockChatSession(chatId());
}

void ChatLock::refresh()
{
    const SecurityProvider &security = providers().security;
    const bool hadPin = std::exchange(m_hasPin, security.isChatPinEnabled(chatId()));
    const bool wasLocked = std::exchange(m_isLocked, security.isChatLocked(chatId()));
    // Both values are stored before the signal, so whoever reads them on it sees a matching pair.
    if (hadPin != m_hasPin || wasLocked != m_isLocked)
        emit changed();
}
