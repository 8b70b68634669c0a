/*
 * Answers questions about players and shots by searching the lists of the state. The player
 * lookups build on indexOf, so an empty or unknown id gives the same harmless "nobody" in all of
 * them.
 */
#include "battle_state.h"

int BattleState::indexOf(std::optional<qint64> userId) const
{
    const auto found = std::ranges::find_if(players, [&](const BattlePlayer &player) { return player.userId == userId; });
    return found == players.end() ? -1 : int(found - players.begin());
}

const BattlePlayer *BattleState::player(std::optional<qint64> userId) const
{
    const int index = indexOf(userId);
    // Points into the list, so it is valid only while players is unchanged.
    return index < 0 ? nullptr : &players[index];
}

std::optional<int> BattleState::quadrantOf(std::optional<qint64> userId) const
{
    const BattlePlayer *found = player(userId);
    return found ? found->quadrant : std::nullopt;
}

std::optional<int> BattleState::myQuadrantResolved(std::optional<qint64> myUserId) const
{
    // The state's own myQuadrant goes before the one in the list of players.
    return myQuadrant ? myQuadrant : quadrantOf(myUserId);
}

bool BattleState::awaitsFleetOf(std::optional<qint64> userId) const
{
    const BattlePlayer *found = player(userId);
    // False also for someone who is not a player.
    return found && !found->ready && !isInPlay() && !isCancelled();
}

bool BattleState::wasShotAt(QPoint cell) const
{
    return std::ranges::find(shots, cell, &BattleShot::cell) != shots.end();
}
