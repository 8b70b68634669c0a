#pragma once

#include "media_frames.h"
#include "screens/chat/bubble/content_item.h"
#include "screens/media/media_tile.h"
#include "utils/timer.h"
#include "utils/value_rows.h"

#include <QVector4D>

// A tile in its place.
struct MediaCell
{
    Q_GADGET
    QML_VALUE_TYPE(mediaCell)
    Q_PROPERTY(QRectF place MEMBER place CONSTANT)
    Q_PROPERTY(QVector4D corners MEMBER corners CONSTANT)           // radii: top left, top right, bottom right, bottom left
    Q_PROPERTY(MediaTile tile MEMBER tile CONSTANT)
    Q_PROPERTY(int hiddenCount MEMBER hiddenCount CONSTANT)         // of the tiles that had no place behind this one

public:
    int id = 0;                             // the place's number: who has one keeps it, with the picture
    QRectF place;
    QVector4D corners;
    MediaTile tile;
    int hiddenCount = 0;

    bool operator==(const MediaCell &) const = default;
};

// Places a message's pictures and videos. They have their final size before anything of them has arrived.
class MediaGrid : public ContentItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MediaTiles content MEMBER m_content WRITE setContent NOTIFY contentChanged)
    Q_PROPERTY(QAbstractListModel *cells READ cells CONSTANT)
    Q_PROPERTY(QVector4D corners MEMBER m_corners WRITE setCorners NOTIFY cornersChanged)       // of the whole
    Q_PROPERTY(qreal blockHeight MEMBER m_blockHeight NOTIFY blockHeightChanged)
    Q_PROPERTY(bool isMoving MEMBER m_isMoving NOTIFY movingChanged)           // the height changes in sight

public:
    using ContentItem::ContentItem;

    QAbstractListModel *cells() { return &m_cells; }
    void setContent(const MediaTiles &content);
    void setCorners(const QVector4D &corners);
    Q_INVOKABLE void open(const MediaTile &tile);                   // over the whole window
    Q_INVOKABLE void learnShape(const MediaTile &tile);             // it has been seen as itself
    Q_INVOKABLE bool isUnreadable(const MediaTile &tile) const;     // it has come, and can't be shown
    Q_INVOKABLE void forgetFailure(const MediaTile &tile);          // the user wants it to be tried again
    Q_INVOKABLE qint64 messageAt(const QPointF &point) const;       // 0 without a tile there

signals:
    void contentChanged();
    void blockHeightChanged();
    void cornersChanged();
    void movingChanged();

protected:
    void componentComplete() override;
    void geometryChange(const QRectF &now, const QRectF &before) override;

private:
    void arrange();
    void learn();
    QVector4D cornersAt(const QRectF &place, const QSizeF &size) const;

    MediaTiles m_content;
    ValueRows<MediaCell> m_cells;
    QVector4D m_corners;
    qreal m_blockHeight = 0;
    bool m_isMoving = false;
    Timer m_learning;
};
