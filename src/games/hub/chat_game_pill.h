#pragma once

#include "game_model.h"
#include "game_row.h"

// The running game of a group, for the pill below its header. Its id is 0 while there is none.
class ChatGamePill : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(GameRow game READ game NOTIFY changed)

public:
    const GameRow &game() const { return m_game; }

    void componentComplete() override;

private:
    void refresh();

    GameRow m_game;
};
