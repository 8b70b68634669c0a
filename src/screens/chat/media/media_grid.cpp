/*
 * Turns a message's pictures and videos into placed cells and a block height, and opens a picture
 * in the viewer. New content, new corners, a new width and a newly seen shape all lead to
 * arrange(), which does nothing until the component is complete and has a width. It takes heights
 * from the frames that the row's messages hold, lets MediaArrangement find the places and hands
 * the cells to m_cells, which the view reads through cells(). open() and messageAt() later look
 * tiles up in those same cells.
 */
#include "media_grid.h"

#include "media_arrangement.h"
#include "utils/dead_media_urls.h"
#include "utils/unreadable_pictures.h"
#include "widgets/engine/engine_object.h"
#include "widgets/pages/navigator.h"

namespace {
constexpr qreal highestPicture = 400;       // of the service; the user's own is on this machine as a whole
}

void MediaGrid::setContent(const MediaTiles &content)
{
    if (content == m_content)
        return;
    m_content = content;
    emit contentChanged();
    arrange();
}

void MediaGrid::setCorners(const QVector4D &corners)
{
    if (std::exchange(m_corners, corners) == corners)
        return;
    emit cornersChanged();
    arrange();
}

void MediaGrid::componentComplete()
{
    ContentItem::componentComplete();
    MediaDimsCache &shapes = row()->messages()->frames().shapes;
    connect(&shapes, &MediaDimsCache::changed, this, &MediaGrid::learn);
    // Makes up for the calls of arrange() that returned early while the properties were still
    // being set.
    arrange();
}

// A shape that has only now been seen.
void MediaGrid::learn()
{
    constexpr std::chrono::milliseconds whileOthersGlide{550};
    // While the layout is held, nothing may change its height, so this asks again every 550 ms
    // until it is released.
    if (row()->messages()->frames().shapes.holdLayout) {
        m_learning.start(whileOthersGlide, [this] { learn(); });
        return;
    }
    // True just while arrange() runs, so that whoever handles blockHeightChanged finds it set. A
    // handler that reads it later finds false again.
    m_isMoving = true;
    emit movingChanged();
    arrange();
    m_isMoving = false;
    emit movingChanged();
}

void MediaGrid::geometryChange(const QRectF &now, const QRectF &before)
{
    ContentItem::geometryChange(now, before);
    // The places follow from the width alone. A change of height, such as one that follows
    // blockHeight, needs no new arrangement.
    if (now.width() != before.width())
        arrange();
}

void MediaGrid::arrange()
{
    if (!isComponentComplete() || width() <= 0)
        return;
    const MediaFrames &frames = row()->messages()->frames();
    const QList<MediaTile> &tiles = m_content.list;
    const auto height = [&](int i, qreal width) {
        // Outside an album a video plays in its bubble and has a height of its own. In an album it
        // is measured like a picture.
        if (tiles[i].isVideo() && !m_content.isAlbum)
            return frames.filmHeight(tiles[i].file, width);
        const qreal natural = frames.height(tiles[i].file, width);
        // A single picture of natural height 620 is cut to 400 if it has no local path, and keeps
        // its 620 if it has one. Album tiles are not capped here, as the collage decides their
        // places.
        const bool isWhole = m_content.isAlbum || !tiles[i].localPath.isEmpty();
        return isWhole ? natural : std::min(natural, highestPicture);
    };
    const auto arranged = m_content.isAlbum ? MediaArrangement::collage(int(tiles.size()), width(), height)
                                            : MediaArrangement::stack(int(tiles.size()), width(), height);
    QList<MediaCell> cells;
    for (int i = 0; i < arranged.places.size(); ++i) {
        const QRectF &place = arranged.places[i];
        const bool isLast = i + 1 == arranged.places.size();
        // Ids count from 1 by place, not by picture, so a place keeps its id when another tile
        // moves into it. The last cell alone carries the hidden count: with six of nine tiles
        // placed, the sixth would say 3.
        cells.append({i + 1, place, cornersAt(place, arranged.size), tiles[i], isLast ? arranged.hiddenCount : 0});
    }
    // The cells come before the height's signal, so that its handlers already find the new places.
    m_cells.show(cells);
    const qreal blockHeight = arranged.size.height();
    if (std::exchange(m_blockHeight, blockHeight) != blockHeight)
        emit blockHeightChanged();
}

// Only where the tile lies in a corner of the block.
QVector4D MediaGrid::cornersAt(const QRectF &place, const QSizeF &size) const
{
    // One unit of tolerance absorbs fractions: in a block 300 wide, a tile that ends at 299.5
    // still touches the right side. A tile that fills the block gets all four radii.
    const bool isLeft = place.left() < 1, isRight = place.right() > size.width() - 1;
    const bool isTop = place.top() < 1, isBottom = place.bottom() > size.height() - 1;
    const auto radius = [](float radius, bool isCorner) { return isCorner ? radius : 0; };
    return {radius(m_corners.x(), isLeft && isTop), radius(m_corners.y(), isRight && isTop),
            radius(m_corners.z(), isRight && isBottom), radius(m_corners.w(), isLeft && isBottom)};
}

// An album is looked through by itself, any other picture among all of its chat.
void MediaGrid::open(const MediaTile &tile)
{
    const ConversationMessages &messages = *row()->messages();
    QList<MediaTile> pictures = m_content.isAlbum ? m_content.list : messages.pictures();
    // The viewer gets neither videos nor what is still being uploaded. An index in this list can
    // therefore differ from the tile's place in the grid, and has to be searched for.
    pictures.removeIf([&](const MediaTile &other) { return other.isVideo() || messages.uploadOf(other.messageId); });
    const auto isSame = [&](const MediaTile &other) { return other.url() == tile.url(); };
    const auto isPressed = [&](const MediaTile &other) { return other.messageId == tile.messageId && isSame(other); };
    auto place = std::find_if(pictures.begin(), pictures.end(), isPressed);         // a forwarded copy has the same address
    // Without the very message, the first picture with the same address will do.
    if (place == pictures.end())
        place = std::find_if(pictures.begin(), pictures.end(), isSame);
    int index = 0;
    QVariantList shown;
    if (place != pictures.end()) {
        index = int(place - pictures.begin());
        for (const MediaTile &picture : std::as_const(pictures))
            shown.append(QVariant::fromValue(picture));
    } else {
        // A tile that was filtered out or isn't in the list is shown by itself, at index 0.
        shown.append(QVariant::fromValue(tile));
    }
    // Stays an invalid size if no cell holds the tile.
    QSizeF seen;
    for (int i = 0; i < m_cells.rowCount(); ++i) {
        if (m_cells.at(i)->tile == tile)
            seen = m_cells.at(i)->place.size();
    }
    engineObject<Navigator>(qmlEngine(this))->showPopup(QStringLiteral("PictureViewer"), {
        {QStringLiteral("seenSize"), seen},
        {QStringLiteral("pictures"), shown}, {QStringLiteral("index"), index}, {QStringLiteral("savesAll"), m_content.isAlbum},
        {QStringLiteral("messages"), QVariant::fromValue(row()->messages())},
        {QStringLiteral("canForward"), !m_content.isAlbum && !messages.chat()->isRemovedFromGroup}});
}

void MediaGrid::learnShape(const MediaTile &tile)
{
    row()->messages()->learnShape(tile.file);
}

bool MediaGrid::isUnreadable(const MediaTile &tile) const
{
    return UnreadablePictures::has(tile.url());
}

void MediaGrid::forgetFailure(const MediaTile &tile)
{
    // Both addresses go, or the one left behind would still count as dead.
    DeadMediaUrls::forget(tile.url());
    DeadMediaUrls::forget(tile.fallbackUrl());
}

qint64 MediaGrid::messageAt(const QPointF &point) const
{
    // Points count in the same coordinates as the places. An edge belongs to its rectangle, so
    // where two tiles meet the earlier one wins.
    for (int i = 0; i < m_cells.rowCount(); ++i) {
        if (m_cells.at(i)->place.contains(point))
            return m_cells.at(i)->tile.messageId;
    }
    return 0;
}
