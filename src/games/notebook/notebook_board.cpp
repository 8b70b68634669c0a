/*
 * Shows a page through a grid of picture pieces that lie on one child item. Changes of zoom, size
 * or look mark all pieces outdated, while panning only moves the child; both ask for a polish, and
 * updatePolish() then places the page, drops far pieces and draws what is needed. Input goes
 * through cellAt() and show(), which keep the cursor and the pan within bounds.
 */
#include "notebook_board.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGImageNode>
#include <QtConcurrent>
#include <QtMath>

static constexpr qreal pieceSide = 256;

// One tile of the page: a picture drawn on a worker thread, then made a texture when the scene is
// rendered.
class NotebookBoard::Piece : public QQuickItem
{
public:
    explicit Piece(QQuickItem *page) : QQuickItem(page) { setFlag(ItemHasContents); }

    void draw(const NotebookBoard &board, qreal ratio)
    {
        m_picture = QImage((size() * ratio).toSize(), QImage::Format_ARGB32_Premultiplied);
        m_picture.setDevicePixelRatio(ratio);
        m_picture.fill(Qt::transparent);
        QPainter painter(&m_picture);
        // The board paints the whole page; the shift brings this piece's part of it into the
        // picture.
        painter.translate(-position());
        board.paint(painter);
    }

protected:
    QSGNode *updatePaintNode(QSGNode *before, UpdatePaintNodeData *) override
    {
        auto *node = before ? static_cast<QSGImageNode *>(before) : window()->createImageNode();
        // The node owns its texture, so setting the next one frees the former.
        node->setOwnsTexture(true);
        node->setTexture(window()->createTextureFromImage(m_picture));
        node->setFiltering(QSGTexture::Linear);
        node->setRect(boundingRect());
        return node;
    }

private:
    QImage m_picture;
};

NotebookBoard::NotebookBoard(QQuickItem *parent) : QQuickItem(parent), m_page(new QQuickItem(this))
{
    connect(this, &NotebookBoard::changed, this, [this] {
        m_isOutdated = true;
        polish();
        // The cursor's rectangle depends on the zoom and the grid, so it may have moved too.
        emit cursorMoved();
    });
}

void NotebookBoard::paint(QPainter &painter) const
{
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(m_zoom, m_zoom);
    draw(painter, NotebookPalette::of(m_isDark));
}

void NotebookBoard::updatePolish()
{
    // Without a size the divisions below would be by zero. m_isOutdated stays set, so the page is
    // drawn once it has one.
    if (size().isEmpty())
        return;
    const qreal ratio = window()->effectiveDevicePixelRatio();
    m_page->setPosition(QPointF((m_pan * ratio).toPoint()) / ratio);        // between pixels it would be blurred
    setClip(m_zoom > 1);

    const QSizeF side = m_zoom > 1 ? QSizeF(pieceSide, pieceSide) : size();
    const QRectF view(-m_page->position(), size());
    // Both corners are inclusive: a view from 300 to 900 with pieces of 256 takes columns 1 to 3.
    const QRect seen(QPoint(qFloor(view.left() / side.width()), qFloor(view.top() / side.height())),
                     QPoint(qCeil(view.right() / side.width()) - 1, qCeil(view.bottom() / side.height()) - 1));
    // Outdated pieces out of view aren't worth redrawing. Otherwise two more on each side are
    // kept, so that moving back draws nothing.
    const QRect kept = m_isOutdated ? seen : seen.adjusted(-2, -2, 2, 2);
    for (const QPoint place : m_pieces.keys()) {
        if (!kept.contains(place))
            delete m_pieces.take(place);
    }
    QList<Piece *> outdated;
    for (int row = seen.top(); row <= seen.bottom(); ++row) {
        for (int column = seen.left(); column <= seen.right(); ++column) {
            Piece *&piece = m_pieces[QPoint(column, row)];
            if (piece && !m_isOutdated)
                continue;
            if (!piece)
                piece = new Piece(m_page);
            piece->setPosition({column * side.width(), row * side.height()});
            piece->setSize(side);
            piece->update();
            outdated.append(piece);
        }
    }
    // Waits for all pieces, so the board can't change while the threads read it, and the pictures
    // are ready before rendering. Each thread writes only its own piece.
    QtConcurrent::blockingMap(outdated, [this, ratio](Piece *piece) { piece->draw(*this, ratio); });
    m_isOutdated = false;
}

QRectF NotebookBoard::rectOf(QPoint cell) const
{
    const Grid cells = grid();
    // With origin 10, cell 20, zoom 2 and pan -30, column 2 begins at (10 + 40) * 2 - 30 = 70.
    // cellAt() goes the same way back.
    return {(cells.origin + QPointF(cell) * cells.cell) * m_zoom + m_pan, QSizeF(cells.cell, cells.cell) * m_zoom};
}

QPoint NotebookBoard::cellAt(QPointF point) const
{
    const Grid cells = grid();
    const QPointF place = ((point - m_pan) / m_zoom - cells.origin) / cells.cell;
    // Rounding down gives -1 just before the grid, where cutting off the fraction would give cell
    // 0.
    return {qFloor(place.x()), qFloor(place.y())};
}

void NotebookBoard::tap(QPointF point)
{
    const QPoint cell = cellAt(point);
    const QRect cells(QPoint(), grid().size);
    if (cells.isEmpty() || !cells.contains(cell))
        return;
    m_cursor = cell;
    emit cursorMoved();
    emit tapped(cell);
}

void NotebookBoard::moveCursor(int columns, int rows)
{
    // An empty grid counts as one cell, as the upper limit of a clamp mustn't be below the lower.
    const QSize cells = grid().size.expandedTo({1, 1});
    m_cursor = {std::clamp(m_cursor.x() + columns, 0, cells.width() - 1), std::clamp(m_cursor.y() + rows, 0, cells.height() - 1)};
    if (!boundingRect().contains(cursorRect()))
        panBy(boundingRect().center() - cursorRect().center());
    emit cursorMoved();
}

void NotebookBoard::zoomBy(qreal factor, QPointF around)
{
    const qreal zoom = std::clamp(m_zoom * factor, 1.0, m_maximumZoom);
    // Keeps the point of the page under `around` in place: from zoom 1 to 2 around 100, the pan
    // goes from 0 to -100.
    show(zoom, around - (around - m_pan) * zoom / m_zoom);
}

void NotebookBoard::panBy(QPointF distance)
{
    show(m_zoom, m_pan + distance);
}

void NotebookBoard::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() == before.size())
        return;
    // The old pan may be out of bounds for the new size, and show() limits it again.
    panBy({});
    emit changed();
}

void NotebookBoard::itemChange(ItemChange change, const ItemChangeData &value)
{
    QQuickItem::itemChange(change, value);
    if (change == ItemDevicePixelRatioHasChanged)           // on another screen
        emit changed();
}

// The page always covers the item.
void NotebookBoard::show(qreal zoom, QPointF pan)
{
    // At zoom 2 an item 400 wide can be panned from -400 to 0. A negative size counts as 0, which
    // keeps the limits in order.
    const QSizeF beyond = size().expandedTo({0, 0}) * (zoom - 1);
    pan = {std::clamp(pan.x(), -beyond.width(), 0.0), std::clamp(pan.y(), -beyond.height(), 0.0)};
    if (zoom == m_zoom && pan == m_pan)
        return;
    m_pan = pan;
    polish();
    // A new zoom redraws everything; a mere pan leaves the drawn pieces valid.
    if (std::exchange(m_zoom, zoom) != zoom)
        emit changed();
    else
        emit cursorMoved();
}
