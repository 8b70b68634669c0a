#include "game_group.h"

#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"

void GameGroup::componentComplete()
{
    m_session = providers().chat.session().generation.current();
    connect(&providers().chat, &ChatProvider::changed, this, &GameGroup::look);
    look();
}

void GameGroup::look()
{
    const ChatPtr listed = chat();
    if (listed)
        m_listed = listed;
    const bool isLost = !listed && m_listed && m_listed->isGroup() && m_session.isCurrent();
    if (std::exchange(m_isLost, isLost) != isLost)
        emit changed();
}
