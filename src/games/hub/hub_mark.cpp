/*
 * Folds the tracked games into one state and a flag for invitations, again at each change of the
 * tracker and, while the state is Mine, by a timer.
 */
#include "hub_mark.h"

#include "providers/games/sea_battle_tracker.h"

void HubMark::componentComplete()
{
    connect(&games().tracker, &SeaBattleTracker::gamesChanged, this, &HubMark::refresh);
    refresh();
}

void HubMark::refresh()
{
    m_state = hubJoyStateAll(games().tracker.games(), games().myUserId());
    m_hasInvite = hubHasInvite(games().tracker.games());
    if (m_state == JoyState::Mine)          // the one state that time alone changes
        m_aging.start(std::chrono::seconds(300), [this] { refresh(); });
    else
        m_aging.stop();
    emit changed();
}
