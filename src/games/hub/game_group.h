#pragma once

#include "game_model.h"

// The group of a game whose page is open. Once the user has lost it, the service tells nothing of the game any more.
class GameGroup : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isLost MEMBER m_isLost NOTIFY changed)

public:
    void componentComplete() override;

private:
    void look();

    ChatPtr m_listed;                       // as it was last
    bool m_isLost = false;
    Turn m_session;
};
