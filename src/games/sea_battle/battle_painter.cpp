/*
 * Paints one battle view in layers, where later ones cover earlier ones. Paper fills the page from
 * its own corner; then the origin moves to the board, and rectOf places everything but the labels,
 * adding the label strip and turning the rows for a flipped view. Ownership is worked out from the
 * players' sectors, or deduced on a board with two sectors, and penFor turns it into a colour.
 * Seeds come from board or sector positions, so repainting leaves the strokes unchanged.
 */
#include "battle_painter.h"

#include "games/notebook/notebook_style.h"
#include "rules/sunk_ships.h"
#include "texts/interface_text.h"

#include <QPainter>

using namespace notebook;

BattlePainter::BattlePainter(QPainter &painter, const BattleView &view, const NotebookPalette &palette, const BoardLayout &layout)
    : m_painter(painter), m_view(view), m_state(view.state), m_geometry(view.state.geometry), m_palette(palette),
      m_layout(layout), m_cell(layout.cell), m_rows(view.rows()), m_isFlipped(view.isFlipped())
{
}

void BattlePainter::paint(QSizeF size)
{
    drawPaper(m_painter, size, m_palette, m_cell);
    // Must follow the paper, which would otherwise be shifted too; all that comes after is
    // measured from the board's corner.
    m_painter.translate(m_layout.left, m_layout.top);
    drawLabels();
    drawWaves();
    drawSectors();
    drawFleet();
    drawSunkShips();
    drawShots();
    drawSelection();
}

// Two opponents see the board from opposite sides: each reads their own row numbers left and the other's right.
void BattlePainter::drawLabels()
{
    const QColor ink = faded(m_palette.ink, 0.7);
    // Counts cells as they appear on screen, from 0, with -1 for the strip before the board:
    // column -1 is centred at 0.5 cells, column 0 at 1.5.
    const auto write = [this](const QString &text, qreal column, qreal row, const QColor &color) {
        drawLabel(m_painter, text, QPointF(column + 1.5, row + 1.5) * m_cell, 0.5 * m_cell, color);
    };
    // A negative count would make left() return the whole string, hence the max. A board wider
    // than the alphabet leaves its last columns without letters.
    const QString letters = fixedText<"seaColumnLetters">().left(std::max(0, m_geometry.boardWidth));
    for (int column = 0; column < letters.size(); ++column) {
        write(letters[column], column, -1, ink);
        write(letters[column], column, m_rows, ink);
    }
    // Numbering from two sides needs two sectors, two players, a battle begun or finished, and a
    // viewer who is one of the players.
    const bool isDuel = m_geometry.sectorOrigins.size() == 2 && m_state.players.size() == 2 && m_state.isInPlay()
        && m_state.player(m_view.myId);
    for (int row = 0; row < m_rows; ++row) {
        write(QString::number(row + 1), -1, row, isDuel ? faded(penFor(m_view.myId), 0.8) : ink);
        // With 20 rows in a duel, the top row reads 1 on the left and 20 on the right; otherwise
        // both sides read 1.
        write(QString::number(isDuel ? m_rows - row : row + 1), m_geometry.boardWidth, row, isDuel ? faded(penFor(firstOther()), 0.8) : ink);
    }
}

void BattlePainter::drawWaves()
{
    const QList<int> inUse = sectorsInUse();
    for (int row = 0; row < m_rows; ++row) {
        for (int column = 0; column < m_geometry.boardWidth; ++column) {
            const QPoint cell(column, row);
            // The remainder picks every fifth cell and shifts from row to row: columns 0, 5, 10 in
            // row 0 and 1, 6, 11 in row 1. Cells outside any sector become -1, which is never in
            // use, so they count as open water.
            if ((13 * row + 7 * column) % 5 == 0 && !inUse.contains(m_geometry.sectorOf(cell).value_or(-1)))
                drawWave(m_painter, rectOf(cell), row + 31 * column, m_palette.ink);
        }
    }
}

void BattlePainter::drawSectors()
{
    for (const int sector : sectorsInUse()) {
        const std::optional<qint64> owner = ownerOf(sector);
        const QRectF frame = shrunk(rectOf(QRect(m_geometry.sectorOrigins[sector], QSize(sectorSide, sectorSide))), 0.08 * m_cell);
        // A sector without a known owner is framed in ink, and more faintly.
        m_painter.strokePath(wobblyRect(frame, 7 * sector + 91), stroke(faded(penFor(owner), owner ? 204 / 255.0 : 140 / 255.0), 1.8));
    }
}

void BattlePainter::drawFleet()
{
    // The viewer's ships are stored relative to their sector and need its origin; without one they
    // are not drawn. The neutral ship is already in board cells and gets no offset.
    if (const std::optional<QPoint> origin = m_geometry.originOf(viewersSector())) {
        for (const PlacedShip &ship : m_state.myShips)
            drawShip(ship, *origin);
    }
    if (m_state.myNeutralShip)
        drawShip(*m_state.myNeutralShip, {});
}

void BattlePainter::drawShip(const PlacedShip &ship, QPoint origin)
{
    // A viewer who is not among the players has index -1, which pen() raises to the first colour.
    const QColor color = NotebookPalette::pen(std::min(m_state.indexOf(m_view.myId), 3));
    const QRectF hull = shrunk(rectOf(ship.cells().translated(origin)), 0.15 * m_cell);
    const int seed = 13 * ship.x + 29 * ship.y;
    m_painter.strokePath(wobblyRect(hull, seed), stroke(faded(color, 0.55), 1.4));
    hatchRect(m_painter, hull, stroke(faded(color, 0.35), 1), seed + 3, 0.3 * m_cell);
}

void BattlePainter::drawSunkShips()
{
    const QList<SunkShip> ships = computeSunkShips(m_state.shots, m_geometry);
    for (const QPoint cell : sunkHalo(ships, m_geometry)) {
        // Cells already shot at are left out, since drawShots puts its own mark there.
        if (isInView(m_painter, rectOf(cell)) && !m_state.wasShotAt(cell))
            drawDot(cell, 0.07, 0.4);
    }
    for (const SunkShip &ship : ships) {
        const QRect cells = ship.bounds();
        if (!isInView(m_painter, rectOf(cells)))
            continue;
        m_painter.strokePath(wobblyRect(shrunk(rectOf(cells), 0.06 * m_cell), 37 * cells.left() + 11 * cells.top()),
                             stroke(penFor(ship.ownerUserId), 2.4));
    }
}

void BattlePainter::drawShots()
{
    for (const BattleShot &shot : m_state.shots) {
        if (shot.isMiss()) {
            drawDot(shot.cell, 0.09, 0.75);
            continue;
        }
        const QColor color = penFor(shot.ownerUserId);
        const QRectF cell = rectOf(shot.cell);
        // The hatching goes under the cross, so the cross stays readable on a sunk ship.
        if (shot.hasSunk())
            hatchRect(m_painter, shrunk(cell, 0.12 * m_cell), stroke(faded(color, 128 / 255.0), 1), shot.cell.y() + 17 * shot.cell.x(), 0.3 * m_cell);
        drawHitCross(m_painter, cell, shot.cell.y() + 31 * shot.cell.x(), color);
    }
}

void BattlePainter::drawSelection()
{
    if (!m_view.selected)
        return;
    const QRectF cell = rectOf(*m_view.selected);
    QPainterPath sight = wobblyRect(shrunk(cell, 1), 5 * m_view.selected->x() + m_view.selected->y());
    // Added to the same path, so one stroke draws both the frame and the ring.
    sight.addEllipse(cell.center(), 0.16 * m_cell, 0.16 * m_cell);
    m_painter.strokePath(sight, stroke(NotebookPalette::selection(), 2));
}

void BattlePainter::drawDot(QPoint cell, qreal radius, qreal opacity)
{
    if (!isInView(m_painter, rectOf(cell)))
        return;
    QPainterPath dot;
    dot.addEllipse(rectOf(cell).center(), radius * m_cell, radius * m_cell);
    m_painter.fillPath(dot, faded(m_palette.ink, opacity));
}

// Until sectors are given out, the viewer's fleet waits in the lowest one.
std::optional<int> BattlePainter::viewersSector() const
{
    const std::optional<int> known = m_state.myQuadrantResolved(m_view.myId);
    const QList<QPoint> &origins = m_geometry.sectorOrigins;
    // Once the battle is in play, an unknown sector stays unknown and is not guessed.
    if (known || m_state.isInPlay() || m_state.myShips.isEmpty() || origins.isEmpty())
        return known;
    // The smallest pair has the greatest y, then the smallest x. Of the origins (0,0), (10,0),
    // (0,10) and (10,10), the third wins with (-10, 0).
    return int(std::ranges::min_element(origins, {}, [](QPoint origin) { return std::pair(-origin.y(), origin.x()); }) - origins.begin());
}

// All of them, until the battle has begun and it is known where the fleets lie. The others are open water.
QList<int> BattlePainter::sectorsInUse() const
{
    QSet<int> occupied;
    for (const BattlePlayer &player : m_state.players) {
        if (player.quadrant)
            occupied << *player.quadrant;
    }
    // With two sectors, knowing the viewer's own means that the other one is taken as well.
    if (m_geometry.sectorOrigins.size() == 2 && m_state.myQuadrantResolved(m_view.myId))
        occupied << 0 << 1;
    QList<int> sectors;
    for (int sector = 0; sector < m_geometry.sectorOrigins.size(); ++sector) {
        if (!m_state.isInPlay() || occupied.isEmpty() || occupied.contains(sector))
            sectors << sector;
    }
    return sectors;
}

std::optional<qint64> BattlePainter::ownerOf(int sector) const
{
    // An empty quadrant equals no sector number, so players without a sector are passed over.
    for (const BattlePlayer &player : m_state.players) {
        if (player.quadrant == sector)
            return player.userId;
    }
    // Only with two sectors does the viewer's place tell whose the other one is.
    if (m_geometry.sectorOrigins.size() != 2 || !viewersSector())
        return std::nullopt;
    if (sector != viewersSector())
        return firstOther();
    return m_state.player(m_view.myId) ? m_view.myId : std::nullopt;
}

// For a viewer who is not playing, this is simply the first player.
std::optional<qint64> BattlePainter::firstOther() const
{
    for (const BattlePlayer &player : m_state.players) {
        if (player.userId != m_view.myId)
            return player.userId;
    }
    return std::nullopt;
}

QRectF BattlePainter::rectOf(const QRect &cells) const
{
    // The whole block is mirrored, so its height counts too: of 20 rows, a ship on rows 2 to 4
    // gets top 20 - 2 - 3 = 15 and covers 15 to 17.
    const int top = m_isFlipped ? m_rows - cells.top() - cells.height() : cells.top();
    return {QPointF(cells.left() + 1, top + 1) * m_cell, QSizeF(cells.size()) * m_cell};
}

QColor BattlePainter::penFor(std::optional<qint64> userId) const
{
    // An empty or unknown id gives -1 and so the plain ink.
    const int index = m_state.indexOf(userId);
    return index < 0 ? m_palette.ink : NotebookPalette::pen(index);
}
