/*
 * Calls refresh() when the record or something it may depend on changes: chats, nicknames,
 * security or texts. The providers are fetched in classBegin(), the connections follow in
 * componentComplete(), and follow() holds refresh() back until the object is complete and has a
 * record.
 */
#include "chat_follower.h"

#include "l10n/texts.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "widgets/engine/engine_object.h"

void ChatFollower::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_texts = engineObject<Texts>(qmlEngine(this));
}

void ChatFollower::componentComplete()
{
    // Set before follow(), which would otherwise do nothing. A record that was assigned during
    // creation gets its first refresh() here.
    m_isComplete = true;
    connect(&m_providers->chat, &ChatProvider::changed, this, &ChatFollower::follow);
    connect(&m_providers->nicknames, &NicknameProvider::changed, this, &ChatFollower::follow);
    connect(&m_providers->security, &SecurityProvider::changed, this, &ChatFollower::follow);
    connect(m_texts, &Texts::changed, this, &ChatFollower::follow);
    follow();
}

void ChatFollower::setRecord(const ChatPtr &record)
{
    if (record == m_record)
        return;
    m_record = record;
    emit recordChanged();
    follow();
}

ChatPtr ChatFollower::listed() const
{
    return m_providers->chat.list().getChat(chatId());
}

void ChatFollower::follow()
{
    if (m_isComplete && m_record)
        refresh();
}
