/*
 * Fills the two lists once the item is complete. The groups are read once, while the rows of the
 * games are built anew from the tracker at each gamesChanged.
 */
#include "hub_content.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/games/sea_battle_tracker.h"
#include "providers/session_providers.h"

void HubContent::componentComplete()
{
    QList<GameRow> groups;
    for (const ChatPtr &chat : providers().chat.list().visibleChats()) {
        if (chat->isGroup())
            groups << GameRow{chat->id, chat->displayName(), chat->fullAvatarUrl()};
    }
    m_groups.show(groups);
    connect(&games().tracker, &SeaBattleTracker::gamesChanged, this, &HubContent::showGames);
    // The signal tells only of later changes, so the games already tracked are shown here.
    showGames();
}

void HubContent::showGames()
{
    QList<GameRow> rows;
    for (const TrackedGame &game : games().tracker.games())
        rows << GameRow::inHub(game, chatWith(game.chatId), games().myUserId());
    m_games.show(rows);
}
