#include "duel_choice.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"

void DuelChoice::componentComplete()
{
    m_candidates = duelRows(providers().chat.list().visibleChats(), games().myUserId());
    setQuery(m_query);
}

void DuelChoice::setQuery(const QString &text)
{
    m_query = text.trimmed();
    QList<GameRow> found = m_candidates;
    found.removeIf([this](const GameRow &row) { return !row.title.contains(m_query, Qt::CaseInsensitive); });
    m_rows.show(found);
    m_firstChatId = found.value(0).id;
    emit changed();
}
