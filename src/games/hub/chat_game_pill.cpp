#include "chat_game_pill.h"

#include "providers/chat/chat_provider.h"
#include "providers/games/game_events.h"
#include "providers/games/sea_battle_tracker.h"
#include "providers/session_providers.h"
#include "utils/background.h"

void ChatGamePill::componentComplete()
{
    connect(&games().tracker, &SeaBattleTracker::liveChanged, this, &ChatGamePill::refresh);
    connect(&providers().chat, &ChatProvider::changed, this, &ChatGamePill::refresh);
    connect(&games().events, &GameEvents::reconnected, this, [this] {       // others' games may have begun or ended unheard
        if (const ChatPtr group = chat(); group && group->isGroup())
            inBackground(games().tracker.checkChat(group->id));
    });
    connect(this, &GameModel::chatIdChanged, this, &ChatGamePill::refresh);
    refresh();
}

void ChatGamePill::refresh()
{
    const TrackedGame live = games().tracker.liveByChat().value(chatId());
    const ChatPtr group = live.id != 0 ? chat() : nullptr;
    const GameRow game = group && group->isGroup() ? GameRow::inPill(live, group, games().myUserId()) : GameRow();
    if (std::exchange(m_game, game) != game)
        emit changed();
}
