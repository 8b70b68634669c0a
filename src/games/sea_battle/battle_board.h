#pragma once

#include "games/notebook/notebook_board.h"
#include "sea_battle_match.h"

#include <QPointer>

// The board of a battle, over its whole page; bare paper until the game has been read.
class BattleBoard : public NotebookBoard
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(SeaBattleMatch *match READ match WRITE setMatch NOTIFY changed)
    Q_PROPERTY(qreal topReserve MEMBER m_topReserve NOTIFY changed)         // kept free for what lies over it
    Q_PROPERTY(qreal bottomReserve MEMBER m_bottomReserve NOTIFY changed)

public:
    SeaBattleMatch *match() const { return m_match; }
    void setMatch(SeaBattleMatch *match);
    void show(const std::optional<BattleView> &view);

protected:
    Grid grid() const override;
    void draw(QPainter &painter, const NotebookPalette &palette) const override;

private:
    BoardLayout layout() const;

    QPointer<SeaBattleMatch> m_match;
    std::optional<BattleView> m_view;
    qreal m_topReserve = 0;
    qreal m_bottomReserve = 0;
};
