/*
 * Keeps one state and one flag for all the games, recomputed together.
 */
#pragma once

#include "game_model.h"
#include "joy_state.h"
#include "utils/timer.h"

// All of the user's games in one sign.
class HubMark : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(JoyState::State state MEMBER m_state NOTIFY changed)
    Q_PROPERTY(bool hasInvite MEMBER m_hasInvite NOTIFY changed)

public:
    void componentComplete() override;

private:
    void refresh();

    JoyState::State m_state = JoyState::Idle;
    bool m_hasInvite = false;
    // Runs only while the state is Mine, so Stale may show up to five minutes late.
    Timer m_aging;
};
