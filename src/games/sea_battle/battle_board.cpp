/*
 * Holds a copy of the latest battle view and derives the layout, the tap grid and the picture from
 * it. The match sends a view whenever it changes, and taps go back to it as aims. Grid and drawing
 * share one layout, so a tap falls on the cell that is seen there.
 */
#include "battle_board.h"

#include "battle_painter.h"
#include "games/notebook/notebook_style.h"

void BattleBoard::setMatch(SeaBattleMatch *match)
{
    m_match = match;
    if (!match)
        return;
    connect(match, &SeaBattleMatch::changed, this, [this, match] { show(match->view()); });
    connect(this, &NotebookBoard::tapped, match, &SeaBattleMatch::aimAt);
}

void BattleBoard::show(const std::optional<BattleView> &view)
{
    if (std::exchange(m_view, view) != view)
        emit changed();
}

// Reads m_view unchecked, so callers must first see that there is one.
BoardLayout BattleBoard::layout() const
{
    return BoardLayout::fit(m_view->state.geometry.boardWidth, m_view->rows(), size(), m_topReserve, m_bottomReserve);
}

NotebookBoard::Grid BattleBoard::grid() const
{
    if (!m_view)
        return {};
    const auto [cell, left, top] = layout();
    // The origin skips one cell each way for the labels.
    return {{left + cell, top + cell}, cell, {m_view->state.geometry.boardWidth, m_view->rows()}};
}

void BattleBoard::draw(QPainter &painter, const NotebookPalette &palette) const
{
    if (m_view)
        BattlePainter(painter, *m_view, palette, layout()).paint(size());
    else
        notebook::drawPaper(painter, size(), palette, width() / 18);
}
