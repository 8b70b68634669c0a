#pragma once

#include "battle_state.h"

#include <QSizeF>

// A battle as one person has it before them: turned their way, and with the cell that they aim at.
struct BattleView
{
    BattleState state;
    std::optional<qint64> myId;
    std::optional<QPoint> selected;

    enum class Target { open, ownSector, spent };

    bool isMyTurn() const { return state.isTurnOf(myId); }
    int rows() const;                       // those below the lowest sector only once something lies there
    bool isFlipped() const;                 // of two players each has their own sector below
    QPoint flipped(QPoint cell) const;      // from a cell of the board to where it is shown, and back
    Target target(QPoint cell) const;

    bool operator==(const BattleView &) const = default;
};

// Where the board lies on its page, with a margin of one cell for the labels.
struct BoardLayout
{
    qreal cell = 0;
    qreal left = 0;                         // whole cells, so that the paper's lines are the board's
    qreal top = 0;

    static BoardLayout fit(int columns, int rows, QSizeF area, qreal topReserve, qreal bottomReserve);
};
