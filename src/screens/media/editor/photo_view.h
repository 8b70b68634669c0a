#pragma once

#include "photo_editing.h"

#include <QPointer>
#include <QQuickItem>
#include <QSet>

// Shows the photo as it is edited: all of it, or closer. Where a pixel of the photo is one of the screen, it is shown as
// it is.
class PhotoView : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(PhotoEditing *editing READ editing WRITE setEditing NOTIFY editingChanged)
    Q_PROPERTY(qreal margin MEMBER m_margin WRITE setMargin NOTIFY marginChanged)      // around all of it
    Q_PROPERTY(QRectF place READ place NOTIFY placeChanged)             // of the picture, in this item
    Q_PROPERTY(bool hasPhoto READ hasPhoto NOTIFY placeChanged)

public:
    explicit PhotoView(QQuickItem *parent = nullptr);

    PhotoEditing *editing() const { return m_editing; }
    void setEditing(PhotoEditing *editing);
    void setMargin(qreal margin);
    bool hasPhoto() const { return !m_size.isEmpty(); }
    QRectF place() const;

    QTransform toPhoto() const { return fromPhoto().inverted(); }       // from places of this item
    QTransform fromPhoto() const;

    Q_INVOKABLE void zoomBy(qreal factor, QPointF around);
    Q_INVOKABLE void moveBy(QPointF distance);
    Q_INVOKABLE void showAll();

signals:
    void editingChanged();
    void marginChanged();
    void placeChanged();
    void edited();

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    void take(const PaintedPhoto &photo);
    void settle();                              // after it has moved or got another size
    qreal pixelRatio() const;
    qreal scale() const;                        // of the picture's pixels

    QPointer<PhotoEditing> m_editing;
    qreal m_margin = 0;
    PhotoFrame m_frame;
    QSize m_size;                               // of the picture
    qreal m_zoom = 1;                           // 1: as much as is needed to see all of it
    QPointF m_offset;                           // of its middle from that of the item
    QHash<QPoint, PhotoTile> m_tiles;           // by their places
    QSet<QPoint> m_newTiles;                    // not yet drawn
    bool m_isAnew = false;                      // none of those that were drawn still counts
};
