#pragma once

#include "game_model.h"
#include "joy_state.h"

// The game that runs in a chat, or that its other member plays elsewhere, and whose move it is.
class ChatGameMark : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasGame READ hasGame NOTIFY changed)
    Q_PROPERTY(JoyState::State state READ state NOTIFY changed)

public:
    bool hasGame() const { return m_game.id.has_value(); }
    JoyState::State state() const { return m_state; }

    Q_INVOKABLE void open();

    void componentComplete() override;

private:
    void refresh();
    std::optional<ActiveGame> activeGameOf(qint64 userId) const;
    JoyState::State gameJoyState(qint64 gameId, std::optional<qint64> peersTurnUserId) const;

    ActiveGame m_game;
    JoyState::State m_state = JoyState::Idle;
};
