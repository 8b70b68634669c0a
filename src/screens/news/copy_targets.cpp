#include "copy_targets.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "screens/home/list/chat_row_look.h"
#include "widgets/engine/engine_object.h"

using namespace Qt::StringLiterals;

void CopyTargets::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_chats = m_providers->chat.list().chats();
    m_chats.removeIf([](const ChatPtr &chat) { return chat->isChannel(); });
    connect(&m_providers->nicknames, &NicknameProvider::changed, this, &CopyTargets::changed);
}

QVariantList CopyTargets::rows() const
{
    const ChatProvider &chats = m_providers->chat;
    const QString sought = m_query.toLower();
    QVariantList rows;
    for (const ChatPtr &chat : m_chats) {
        const QString name = chats.titleOf(*chat);
        if (!name.toLower().contains(sought))
            continue;
        const QString avatar = avatarOf(*chat, partnerIn(*chat, chats.session().currentUserId));
        rows.append(QVariantMap{{u"chatId"_s, chat->id}, {u"name"_s, name}, {u"avatarUrl"_s, avatar}});
    }
    return rows;
}
