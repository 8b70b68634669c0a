/*
 * Rates each game by whose move it is and how long the user has kept it waiting, and reduces a
 * list to its most urgent state. It also finds the game that runs in a group, without asking any
 * service itself.
 */
#include "joy_state.h"

#include "utils/clock.h"

JoyState::State hubJoyState(const TrackedGame &game, std::optional<qint64> myUserId)
{
    if (!game.isActive())
        return JoyState::Idle;
    if (!game.isTurnOf(myUserId))
        return JoyState::Theirs;
    // A move without a known start counts as just begun, so it is Mine and never Stale.
    const milliseconds waited(game.turnSince ? game.turnSince->msecsTo(Clock::current().now()) : 0);
    return waited > std::chrono::hours(3) ? JoyState::Stale : JoyState::Mine;
}

JoyState::State hubJoyStateAll(const QList<TrackedGame> &games, std::optional<qint64> myUserId)
{
    JoyState::State state = JoyState::Idle;
    // Relies on the order of the enum: Theirs and Mine together give Mine. No games give Idle.
    for (const TrackedGame &game : games)
        state = std::max(state, hubJoyState(game, myUserId));
    return state;
}

bool hubHasInvite(const QList<TrackedGame> &games)
{
    return std::ranges::any_of(games, &TrackedGame::invitedPending);
}

std::optional<ActiveGame> groupActiveGame(const Chat &chat, const QList<TrackedGame> &myGames, const ActiveGameOf &activeGameOf)
{
    if (chat.isChannel())
        return std::nullopt;
    for (const TrackedGame &game : myGames) {
        if (game.isActive() && game.chatId == chat.id)
            return ActiveGame{game.id, game.type, chat.id, {}};
    }
    if (!activeGameOf)
        return std::nullopt;
    for (const User &member : chat.members) {
        const std::optional<ActiveGame> game = activeGameOf(member.id);
        // A presence may tell of a game in another chat, or carry an id of 0; neither counts here.
        if (game && game->id && game->chatId == chat.id)
            return ActiveGame{game->id, game->type, chat.id, {}};
    }
    return std::nullopt;
}
