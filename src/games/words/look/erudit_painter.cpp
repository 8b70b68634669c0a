/*
 * Paints the board in layers: cells, then tiles, then the score of the last move. The setters act
 * only on a change and either ask for a repaint or go through `resize`, which works out margin,
 * item size and texture from the cell's size, the number of cells and the zoom. Nearly all
 * measures are fractions of a cell's side, so the picture keeps its proportions at any size.
 */
#include "erudit_painter.h"

#include "erudit_colors.h"
#include "games/words/rules/erudit_rules.h"
#include "texts/interface_text.h"

#include <QPainter>
#include <QQuickWindow>

namespace {

// In device pixels. It limits what the zoom may ask for, not the board's own size.
constexpr qreal largestTexture = 4096;

QColor faded(QColor color, float alpha)
{
    color.setAlphaF(alpha);
    return color;
}

void fillRounded(QPainter &painter, const QRectF &rect, qreal radius, const QBrush &brush)
{
    painter.setPen(Qt::NoPen);
    painter.setBrush(brush);
    painter.drawRoundedRect(rect, radius, radius);
}

// In a line as high as the letters' size. Fonts come in whole pixels only: a large one is scaled down.
void drawText(QPainter &painter, QPointF anchor, Qt::Alignment alignment, const QString &text, qreal size, const QColor &color,
              QFont::Weight weight = QFont::ExtraBold)
{
    constexpr int fontSize = 64;
    QFont font;
    font.setPixelSize(fontSize);
    font.setWeight(weight);
    font.setHintingPreference(QFont::PreferNoHinting);
    const QFontMetricsF metrics(font);
    const qreal width = metrics.horizontalAdvance(text);
    // The line's middle lies half a font size below the anchor with `AlignTop`, else on it.
    const qreal middle = alignment & Qt::AlignTop ? fontSize / 2.0 : 0;
    painter.save();
    painter.translate(anchor);
    // Everything up to `restore` is in units of the 64 pixel font: a size of 16 scales by 0.25.
    painter.scale(size / fontSize, size / fontSize);
    painter.setFont(font);
    painter.setPen(color);
    // The text ends at the anchor with `AlignRight` and is centred on it otherwise, with
    // `AlignTop` as well. Half the capitals' height takes the baseline down from the middle, so
    // that capitals are centred.
    painter.drawText(QPointF(alignment & Qt::AlignRight ? -width : -width / 2, middle + metrics.capHeight() / 2), text);
    painter.restore();
}

struct Square
{
    QColor color;
    QString label;
    QString secondLine;
};

// An empty label means that only the colour is painted. Plain cells alternate like a chessboard:
// row 0, column 1 has an odd sum and takes `oddCell`.
Square squareOf(EruditCell cell, int size, const EruditColors &colors)
{
    const QString twice = QStringLiteral("×2"), thrice = QStringLiteral("×3");
    switch (premiumAt(cell.r, cell.c, size)) {
    case EruditPremium::tw: return {colors.tripleWord(), thrice, fixedText<"eruditTimesWord">()};
    case EruditPremium::dw: return {colors.doubleWord(), twice, fixedText<"eruditTimesWord">()};
    case EruditPremium::tl: return {colors.tripleLetter(), thrice, fixedText<"eruditTimesLetter">()};
    case EruditPremium::dl: return {colors.doubleLetter(), twice, fixedText<"eruditTimesLetter">()};
    case EruditPremium::star: return {colors.doubleWord(), QStringLiteral("★")};
    case EruditPremium::none: break;
    }
    return {(cell.r + cell.c) % 2 ? colors.oddCell() : colors.evenCell()};
}

} // namespace

EruditPainter::EruditPainter(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
}

void EruditPainter::setScene(const EruditScene &scene)
{
    // The new scene is stored before the comparison, so `resize` and the next painting see it.
    // Changes to other parts, such as the nicknames, are kept without a repaint.
    const EruditState &now = scene.state, before = std::exchange(m_scene, scene).state;
    if (std::exchange(m_layout.count, now.boardSize) != now.boardSize)
        resize();
    else if (now.board != before.board || now.lastMoveTiles != before.lastMoveTiles || now.lastMoveWords != before.lastMoveWords)
        update();
}

void EruditPainter::setCell(qreal cell)
{
    if (std::exchange(m_layout.cell, cell) != cell)
        resize();
}

void EruditPainter::setDark(bool isDark)
{
    if (std::exchange(m_isDark, isDark) != isDark)
        update();
}

void EruditPainter::setZoom(qreal zoom)
{
    if (std::exchange(m_zoom, zoom) != zoom)
        resize();
}

void EruditPainter::resize()
{
    // The margin follows the cell's size. With 15 cells of 30 it is int(4.5) + 1 = 5, and the side
    // becomes 450 + 10 = 460.
    m_layout.origin = QPointF(1, 1) * margin();
    const qreal side = std::ceil(m_layout.cell * m_layout.count) + 2 * margin();
    // Enlarged by the zoom up to the limit, but never smaller than the item. With a side of 400
    // and a pixel ratio of 2, zoom 3 gives 1200 and zoom 6 is held at 2048. Without a window the
    // ratio counts as 1.
    const int pixels = qRound(std::max(side, std::min(side * m_zoom, largestTexture / (window() ? window()->devicePixelRatio() : 1))));
    setSize({side, side});
    setTextureSize({pixels, pixels});
    update();
    emit resized();
}

void EruditPainter::paint(QPainter *painter)
{
    if (m_layout.cell <= 0)
        return;
    const EruditColors colors(m_isDark);
    // Row by row: with 15 cells to a row, 17 is row 1, column 2.
    for (int cell = 0; cell < m_layout.count * m_layout.count; ++cell)
        drawCell(*painter, colors, {cell / m_layout.count, cell % m_layout.count});
    for (const EruditTile &tile : std::as_const(m_scene.state.board))
        drawTile(*painter, colors, tile);
    drawScore(*painter, colors);
}

void EruditPainter::drawCell(QPainter &painter, const EruditColors &colors, EruditCell cell) const
{
    const qreal side = m_layout.cell;
    const QRectF rect = m_layout.cellRect(cell);
    const Square square = squareOf(cell, m_layout.count, colors);
    fillRounded(painter, rect, 0.08 * side, square.color);
    if (square.label.isEmpty())
        return;
    const qreal size = (square.secondLine.isEmpty() ? 0.5 : 0.36) * side;
    // Below a side of 30 the second line is left out and the label is centred alone.
    if (square.secondLine.isEmpty() || side < 30)
        return drawText(painter, rect.center(), Qt::AlignCenter, square.label, size, Qt::white);

    const qreal secondSize = 0.155 * side, gap = 0.01 * side;
    // Centres both lines as one block: at a side of 100 it is 36 + 1 + 15.5 = 52.5 high and starts
    // 26.25 above the centre.
    const QPointF top = rect.center() - QPointF(0, (size + gap + secondSize) / 2);
    drawText(painter, top, Qt::AlignTop, square.label, size, Qt::white);
    drawText(painter, top + QPointF(0, size + gap), Qt::AlignTop, square.secondLine, secondSize, faded(Qt::white, 0.95f), QFont::Bold);
}

void EruditPainter::drawTile(QPainter &painter, const EruditColors &colors, const EruditTile &tile) const
{
    const EruditTiles &lastMove = m_scene.state.lastMoveTiles;
    // Found by its cell, as the same letter may lie elsewhere too.
    const bool isNew = std::ranges::find(lastMove, tile.cell(), &EruditTile::cell) != lastMove.end();
    const QRectF rect = m_layout.cellRect(tile.cell());
    const qreal side = rect.width();
    QLinearGradient body(rect.topLeft(), rect.bottomLeft());
    body.setColorAt(0, isNew ? colors.newTileTop() : colors.tileTop());
    body.setColorAt(1, isNew ? colors.newTileBottom() : colors.tileBottom());
    // The shadow goes first, one unit lower, so that only its bottom edge shows below the tile.
    fillRounded(painter, rect.translated(0, 1), 0.1 * side, faded(Qt::black, 0.2f));
    fillRounded(painter, rect, 0.1 * side, body);
    drawText(painter, rect.center(), Qt::AlignCenter, tile.letter, 0.58 * side,
             isNew ? QColor(Qt::white) : faded(colors.letter(), tile.blank ? 0.55f : 1));
    // A blank shows no value, and its letter is fainter unless the tile is new.
    if (!tile.blank && side > 16)
        drawText(painter, rect.topRight() + QPointF(-0.07, 0.04) * side, Qt::AlignTop | Qt::AlignRight, QString::number(tile.value()),
                 0.23 * side, isNew ? faded(Qt::white, 0.85f) : faded(colors.letter(), 0.8f), QFont::Bold);
}

void EruditPainter::drawScore(QPainter &painter, const EruditColors &colors) const
{
    const EruditState &state = m_scene.state;
    const int score = state.lastMoveScore();
    // `last()` below needs a tile, so an empty move has to leave here.
    if (state.lastMoveTiles.isEmpty() || score <= 0)
        return;
    const QRectF rect = m_layout.cellRect(state.lastMoveTiles.last().cell());
    const qreal radius = 0.26 * rect.width();
    // Half a radius in from the corner both ways, so the badge juts out by 0.13 of a side, which
    // the margin of 0.15 has room for.
    const QPointF centre = rect.topRight() + QPointF(-radius, radius) / 2;
    fillRounded(painter, {centre - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius)}, radius, colors.scoreBadge());
    // A single digit has room to be larger.
    drawText(painter, centre, Qt::AlignCenter, QString::number(score), score < 10 ? 1.25 * radius : radius, Qt::white);
}
