#include "chat_game_mark.h"

#include "game_entries.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/games/game_turn_cache.h"
#include "providers/games/sea_battle_tracker.h"
#include "providers/session_providers.h"

void ChatGameMark::componentComplete()
{
    connect(&games().tracker, &SeaBattleTracker::gamesChanged, this, &ChatGameMark::refresh);
    connect(&games().turns, &GameTurnCache::changed, this, &ChatGameMark::refresh);
    connect(&providers().chat, &ChatProvider::changed, this, &ChatGameMark::refresh);
    connect(this, &GameModel::chatIdChanged, this, &ChatGameMark::refresh);
    refresh();
}

void ChatGameMark::refresh()
{
    const ChatPtr listed = chat();
    const User *peer = listed && listed->isPersonal() ? listed->otherMember(games().myUserId()) : nullptr;
    const ActiveGame peers = peer ? activeGameOf(peer->id).value_or(ActiveGame()) : ActiveGame();
    ActiveGameOf ofMember;                  // every row asks at every change, and a group may have thousands of members
    if (providers().chat.presence().isPlayedIn(chatId()))
        ofMember = [this](qint64 userId) { return activeGameOf(userId); };
    const ActiveGame game = listed ? groupActiveGame(*listed, games().tracker.games(), ofMember).value_or(peers) : ActiveGame();
    const JoyState::State state = game.id ? gameJoyState(*game.id, peers.turnUserId) : JoyState::Idle;
    if (game == m_game && state == m_state)
        return;
    m_game = game;
    m_state = state;
    emit changed();
}

std::optional<ActiveGame> ChatGameMark::activeGameOf(qint64 userId) const
{
    const std::optional<UserStatus> status = providers().chat.presence().getUserStatus(userId);
    return status ? status->activeGame : std::nullopt;
}

JoyState::State ChatGameMark::gameJoyState(qint64 gameId, std::optional<qint64> peersTurnUserId) const
{
    const std::optional<qint64> me = games().myUserId();
    if (const std::optional<TrackedGame> mine = games().tracker.myGame(gameId))
        return hubJoyState(*mine, me);
    const std::optional<qint64> turn = peersTurnUserId ? peersTurnUserId : games().turns.turnFor(gameId);
    return turn && turn == me ? JoyState::Mine : JoyState::Theirs;
}

void ChatGameMark::open()
{
    if (m_game.id)
        GameEntries::of(*qmlEngine(this)).openGameSpectator(m_game.chatId.value_or(chatId()), *m_game.id, m_game.type, this);
}
