/*
 * Declares a painter made for a single drawing: it is constructed around a view and then asked to
 * paint. It refers to the view and copies the palette and layout, so the view and the QPainter
 * must outlive it.
 */
#pragma once

#include "games/notebook/notebook_palette.h"
#include "rules/battle_view.h"

class QPainter;

// Draws a battle on squared paper, from the back to the front.
class BattlePainter
{
public:
    BattlePainter(QPainter &painter, const BattleView &view, const NotebookPalette &palette, const BoardLayout &layout);

    void paint(QSizeF size);

private:
    void drawLabels();
    void drawWaves();
    void drawSectors();
    void drawFleet();
    void drawShip(const PlacedShip &ship, QPoint origin);
    void drawSunkShips();
    void drawShots();
    void drawSelection();
    void drawDot(QPoint cell, qreal radius, qreal opacity);

    std::optional<int> viewersSector() const;
    QList<int> sectorsInUse() const;
    std::optional<qint64> ownerOf(int sector) const;
    std::optional<qint64> firstOther() const;               // than the viewer
    QRectF rectOf(const QRect &cells) const;
    // QRect takes both corners as inclusive, so the same cell twice is a rectangle of 1 by 1.
    QRectF rectOf(QPoint cell) const { return rectOf(QRect(cell, cell)); }
    QColor penFor(std::optional<qint64> userId) const;

    QPainter &m_painter;
    const BattleView &m_view;
    // This and the geometry refer into m_view and are valid only as long as it is.
    const BattleState &m_state;
    const BoardGeometry &m_geometry;
    const NotebookPalette m_palette;
    const BoardLayout m_layout;
    const qreal m_cell;
    const int m_rows;
    const bool m_isFlipped;
};
