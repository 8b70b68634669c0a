/*
 * Builds the session's game objects and connects them. A game event from the socket is parsed once
 * and passed on through `events`, to which the tracker and the turn cache listen. Once the socket
 * has subscribed again, the tracked games are checked anew and payments of ended games are
 * dropped. A watcher compares the tracked games with the chat list, to notice groups that the user
 * has left.
 */
#include "games.h"

#include "game_events.h"
#include "game_turn_cache.h"
#include "hint_payments.h"
#include "platform/folders.h"
#include "platform/player/media_player.h"
#include "providers/account/auth_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "sea_battle_tracker.h"
#include "services/games/chiptune.h"
#include "services/games/erudit_dictionary.h"
#include "services/games/erudit_service.h"
#include "services/games/leaderboard_service.h"
#include "services/games/sea_battle_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"

namespace {

// No event tells any more of a game in a group that the user has lost: it would wait for their move for ever.
void watchGroupsOfGames(SeaBattleTracker &tracker, ChatProvider &chats)
{
    // A missing chat counts as left if the run before saw it as a group; otherwise it may just not
    // be loaded yet. With chat 7 listed in one run and gone in the next, leaveChat(7) follows.
    const auto look = [&tracker, &chats, listed = std::make_shared<QSet<qint64>>()] {
        const QSet<qint64> before = std::exchange(*listed, {});
        // Leaving a chat emits gamesChanged, which runs this again inside the loop: hence the
        // copy, and `before` as a local.
        for (const TrackedGame &game : QList(tracker.games())) {
            const ChatPtr chat = chats.list().getChat(game.chatId);
            if (chat && chat->isGroup())
                listed->insert(game.chatId);
            else if (!chat && before.contains(game.chatId))
                tracker.leaveChat(game.chatId);
        }
    };
    QObject::connect(&chats, &ChatProvider::changed, &tracker, look);
    QObject::connect(&tracker, &SeaBattleTracker::gamesChanged, &tracker, look);
}

} // namespace

// Fields are set in the order of games.h, so `seaBattle` has to stand there before the tracker and
// the cache, and `erudit` before the payments.
Games::Games(SessionProviders &all)
    : auth(all.auth),
      events(all.own<GameEvents>()),
      seaBattle(all.own<SeaBattleService>(all.api)),
      tracker(all.own<SeaBattleTracker>(seaBattle, [this] { return myUserId(); })),
      turns(all.own<GameTurnCache>(seaBattle)),
      leaderboard(all.own<LeaderboardService>(all.api)),
      erudit(all.own<EruditService>(all.api)),
      dictionary(all.own<EruditDictionary>()),
      hintPayments(all.own<HintPayments>(erudit, all.preferences, all.accounts)),
      chiptune(all.own<Chiptune>(all.players.forOwnSounds(), all.preferences, all.folders.temporary))
{
    QObject::connect(&all.socket, &WebSocketService::gameEvent, &events, [this](const QJsonObject &event) {
        emit events.arrived(GameEvent::fromJson(event));
    });
    QObject::connect(&all.socket, &WebSocketService::resubscribed, &events, &GameEvents::reconnected);
    QObject::connect(&events, &GameEvents::arrived, &tracker, &SeaBattleTracker::onGameEvent);
    QObject::connect(&events, &GameEvents::arrived, &turns, &GameTurnCache::onGameEvent);
    QObject::connect(&events, &GameEvents::reconnected, &tracker, [this] {
        inBackground(tracker.recheck());
        inBackground(hintPayments.forgetEnded());
    });
    watchGroupsOfGames(tracker, all.chat);
}

std::optional<qint64> Games::myUserId() const
{
    return auth.user() ? std::optional(auth.user()->id) : std::nullopt;
}
