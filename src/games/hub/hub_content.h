#pragma once

#include "game_model.h"
#include "game_row.h"
#include "utils/value_rows.h"

// The lists of the hub. The games follow the tracker; the groups are those of the moment in which it opens.
class HubContent : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *games READ gameRows CONSTANT)
    Q_PROPERTY(QAbstractItemModel *groups READ groupRows CONSTANT)

public:
    QAbstractItemModel *gameRows() { return &m_games; }
    QAbstractItemModel *groupRows() { return &m_groups; }

    void componentComplete() override;

private:
    void showGames();

    ValueRows<GameRow> m_games;
    ValueRows<GameRow> m_groups;
};
