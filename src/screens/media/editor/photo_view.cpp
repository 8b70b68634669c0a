/*
 * Shows the edited photo as tiles in the scene graph. PhotoEditing sends painted tiles to take(),
 * which stores them, and updatePaintNode() turns the new ones into textures. Zoom and offset
 * decide where the picture lies; whatever changes them ends in settle(), which limits the offset
 * and tells the editing how finely to paint.
 */
#include "photo_view.h"

#include <QQuickWindow>
#include <QSGImageNode>

#include <cmath>

PhotoView::PhotoView(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    setClip(true);
}

void PhotoView::setEditing(PhotoEditing *editing)
{
    if (editing == m_editing)
        return;
    if (m_editing)
        disconnect(m_editing, nullptr, this, nullptr);
    m_editing = editing;
    if (editing) {
        connect(editing, &PhotoEditing::painted, this, &PhotoView::take);
        connect(editing, &PhotoEditing::changed, this, &PhotoView::edited);
        // Asked for only after connecting, so that nothing painted in answer is missed.
        editing->paintAgain();
    }
    emit editingChanged();
}

void PhotoView::take(const PaintedPhoto &photo)
{
    // Tiles of an earlier whole must not stay beside the new ones, so the nodes are thrown away as
    // well.
    if (photo.isWhole) {
        m_tiles.clear();
        m_newTiles.clear();
        m_isAnew = true;
    }
    for (const PhotoTile &tile : photo.tiles) {
        m_tiles.insert(tile.place.topLeft(), tile);
        m_newTiles.insert(tile.place.topLeft());
    }
    update();
    // With the same frame and size the user's zoom and position are kept.
    if (photo.frame == m_frame && photo.size == m_size)
        return;
    m_frame = photo.frame;
    m_size = photo.size;
    showAll();
}

// Where it lies

qreal PhotoView::pixelRatio() const
{
    return window() ? window()->effectiveDevicePixelRatio() : 1;
}

qreal PhotoView::scale() const
{
    if (m_size.isEmpty())
        return 1;
    const qreal across = (width() - 2 * m_margin) / m_size.width(), down = (height() - 2 * m_margin) / m_size.height();
    // Fits the picture into the item, but at zoom 1 no larger than one photo pixel to a screen
    // pixel. The lower bound keeps the scale positive while the item has no size, since it is
    // inverted and its logarithm taken.
    return std::max(0.001, std::min({across, down, 1 / pixelRatio()})) * m_zoom;
}

QRectF PhotoView::place() const
{
    const QSizeF size = QSizeF(m_size) * scale();
    const QPointF corner = boundingRect().center() + m_offset - QPointF(size.width(), size.height()) / 2;
    // The corner lies on a whole screen pixel, or a picture shown 1:1 would fall between pixels.
    // At a ratio of 2, 10.3 becomes 10.5.
    const auto sharp = [ratio = pixelRatio()](qreal place) { return std::round(place * ratio) / ratio; };
    return {QPointF(sharp(corner.x()), sharp(corner.y())), size};
}

QTransform PhotoView::fromPhoto() const
{
    if (!hasPhoto())
        return {};
    const QRectF picture = place();
    // Qt applies the left factor first: into the frame, then to the shown size, then to its place.
    return m_frame.onto(m_size) * QTransform::fromScale(scale(), scale()) * QTransform::fromTranslate(picture.x(), picture.y());
}

void PhotoView::zoomBy(qreal factor, QPointF around)
{
    if (!m_editing || !hasPhoto())
        return;
    const PhotoEditorConfigs &configs = m_editing->configs();
    const qreal before = std::exchange(m_zoom, std::clamp(m_zoom * factor, configs.minScale, configs.maxScale));
    const QPointF fromMiddle = around - boundingRect().center() - m_offset;
    // Keeps the point under the pointer still. From zoom 1 to 2, a point 30 right of the middle
    // would move to 60, so the offset goes back by 30. The zoom after clamping counts, so nothing
    // shifts at its limits.
    m_offset -= fromMiddle * (m_zoom / before - 1);
    settle();
}

void PhotoView::moveBy(QPointF distance)
{
    m_offset += distance;
    settle();
}

void PhotoView::showAll()
{
    m_zoom = 1;
    m_offset = {};
    settle();
}

void PhotoView::settle()
{
    // How far the middle may go: a picture 1000 wide in an item of 600 with a margin of 20 can
    // move by 220 either way. One that fits is centred.
    const QSizeF surplus = (QSizeF(m_size) * scale() - size()).expandedTo({0, 0}) / 2 + QSizeF(m_margin, m_margin);
    const auto within = [this](qreal offset, qreal surplus) { return surplus > m_margin ? std::clamp(offset, -surplus, surplus) : 0; };
    m_offset = {within(m_offset.x(), surplus.width()), within(m_offset.y(), surplus.height())};
    // Halvings that the screen wouldn't notice: at a quarter of the size 2, at 0.3 only 1. The
    // 0.01 absorbs rounding errors just below a whole number.
    if (m_editing && hasPhoto())
        m_editing->setHalvings(std::clamp(int(std::floor(0.01 - std::log2(scale() * pixelRatio()))), 0, 4));
    update();
    emit placeChanged();
}

void PhotoView::setMargin(qreal margin)
{
    if (std::exchange(m_margin, margin) == margin)
        return;
    settle();
    emit marginChanged();
}

void PhotoView::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() != before.size())
        settle();
}

void PhotoView::itemChange(ItemChange change, const ItemChangeData &data)
{
    QQuickItem::itemChange(change, data);
    // Both can change the pixel ratio, on which the scale, the sharp corner and the halvings
    // depend.
    if (change == ItemDevicePixelRatioHasChanged || change == ItemSceneChange)
        settle();
}

// Drawing

namespace {
// Finds the node of a tile again. The nodes are children and are deleted with this one.
struct TilesNode : QSGNode
{
    QHash<QPoint, QSGImageNode *> tiles;
};
}

QSGNode *PhotoView::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    // Runs on the render thread while the GUI thread waits, so the members may be read and changed
    // here.
    if (std::exchange(m_isAnew, false)) {
        delete old;
        old = nullptr;
    }
    // Without an old node all tiles get new textures, for which m_tiles keeps their pixels.
    auto *all = old ? static_cast<TilesNode *>(old) : new TilesNode;
    const QRectF picture = place();
    const qreal scale = this->scale();
    const bool isExact = qFuzzyCompare(scale * pixelRatio(), 1);
    for (auto tile = m_tiles.cbegin(); tile != m_tiles.cend(); ++tile) {
        QSGImageNode *&node = all->tiles[tile.key()];
        const bool isNew = !node;
        if (isNew) {
            node = window()->createImageNode();
            // createTextureFromImage() leaves the texture to its caller; owned by the node, it
            // goes when it is replaced or the node is deleted.
            node->setOwnsTexture(true);
        }
        // Moving and zooming only set new rectangles; pixels are uploaded again just for tiles
        // that changed.
        if (isNew || m_newTiles.contains(tile.key()))
            node->setTexture(window()->createTextureFromImage(tile->pixels, QQuickWindow::TextureIsOpaque));
        node->setSourceRect(tile->part);
        node->setFiltering(isExact ? QSGTexture::Nearest : QSGTexture::Linear);
        node->setRect({picture.topLeft() + QPointF(tile->place.topLeft()) * scale, QSizeF(tile->place.size()) * scale});
        if (isNew)
            all->appendChildNode(node);     // only now: without OpenGL its picture is read at once
    }
    m_newTiles.clear();
    return all;
}
