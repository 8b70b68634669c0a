/*
 * Shows emoji in columns, with pictures for the rows in view only. A new layout empties the cells
 * and asks for a polish; updatePolish() then fills them for the visible rows, has their pictures
 * loaded a few per frame, and starts a short wait after which draw() steps in for those still
 * without a texture. updatePaintNode() makes image nodes of the textures there are. Cell i belongs
 * to emoji m_first + i, so both have to change together.
 */
#include "emoji_grid.h"

#include "utils/background.h"
#include "widgets/qt/scene.h"

#include <QQmlEngine>
#include <QQuickWindow>
#include <QSGImageNode>

#include <cmath>

namespace {
constexpr milliseconds s_patience{150};     // until the font stands in for a picture that has to be fetched
constexpr milliseconds s_frame{16};
constexpr int s_askedPerFrame = 4;          // each costs the program's thread a little, now and when it comes
}

EmojiGrid::EmojiGrid(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

// What it shows

void EmojiGrid::setEmojis(const QStringList &emojis)
{
    if (emojis == m_emojis)
        return;
    m_emojis = emojis;
    layOut();
    emit emojisChanged();
}

void EmojiGrid::setColumns(int columns)
{
    if (std::exchange(m_columns, std::max(1, columns)) == m_columns)
        return;
    layOut();
    emit layoutChanged();
}

void EmojiGrid::setPictureSize(qreal size)
{
    if (std::exchange(m_pictureSize, size) == size)
        return;
    layOut();
    emit layoutChanged();
}

void EmojiGrid::setVisibleTop(qreal top)
{
    m_visibleTop = top;
    // Only a polish: as long as the same rows are in view, updatePolish() changes nothing and no
    // repaint is asked for.
    polish();
    emit visibleChanged();
}

void EmojiGrid::setVisibleHeight(qreal height)
{
    m_visibleHeight = height;
    polish();
    emit visibleChanged();
}

void EmojiGrid::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.width() != before.width())
        layOut();
}

void EmojiGrid::itemChange(ItemChange change, const ItemChangeData &data)
{
    // Pictures are reserved for one pixel ratio, so another screen needs new ones.
    if (change == ItemDevicePixelRatioHasChanged || change == ItemSceneChange)
        layOut();
    QQuickItem::itemChange(change, data);
}

void EmojiGrid::layOut()
{
    // A picture that lives on elsewhere would otherwise keep causing repaints here.
    for (const Cell &cell : m_cells)
        disconnect(cell.picture.get(), nullptr, this, nullptr);
    m_cells.clear();
    // Ten emoji in 4 columns are 2.5 rows, so 3; whole-number division would lose the last one.
    const qreal rows = std::ceil(qreal(m_emojis.size()) / m_columns);
    setImplicitHeight(rows * cellSize());
    polish();
    update();
}

// Places

int EmojiGrid::indexAt(qreal x, qreal y) const
{
    // Negative places are turned away first, as int() would round -0.5 to the first cell. With 4
    // columns and cells of 40, the point (90, 50) is in row 1, column 2: index 6.
    if (x < 0 || x >= width() || y < 0)
        return -1;
    const int index = int(y / cellSize()) * m_columns + int(x / cellSize());
    return index < m_emojis.size() ? index : -1;
}

QRectF EmojiGrid::cellRect(int index) const
{
    return {index % m_columns * cellSize(), index / m_columns * cellSize(), cellSize(), cellSize()};
}

// Pictures

void EmojiGrid::updatePolish()
{
    QQmlEngine *engine = qmlEngine(this);
    // Nothing is lost by leaving: a new scene or width leads to layOut(), which asks for another
    // polish.
    if (!window() || !engine || width() <= 0)
        return;
    const int size = int(m_emojis.size());
    // Rows that are partly in view count. With cells of 40 and 8 columns, a view from 100 to 300
    // covers rows 2 to 7: the emoji from 16 up to, but without, 64. Both ends stay within the
    // list.
    const int first = std::clamp(int(std::floor(m_visibleTop / cellSize())) * m_columns, 0, size);
    const int end = std::clamp(int(std::ceil((m_visibleTop + m_visibleHeight) / cellSize())) * m_columns, first, size);
    if (first == m_first && end - first == int(m_cells.size()))
        return;
    const std::vector<Cell> before = std::exchange(m_cells, {});
    const int firstBefore = std::exchange(m_first, first);
    const int endBefore = firstBefore + int(before.size());
    EmojiPictures &pictures = *engineObject<EmojiPictures>(engine);
    for (int i = first; i < end; ++i) {
        if (i >= firstBefore && i < endBefore) {
            // The old cell is taken over with its isAsked, so that scrolling doesn't request its
            // picture again.
            m_cells.push_back(before[i - firstBefore]);
            continue;
        }
        const InlineEmoji emoji = InlineEmoji::alone(m_emojis[i], m_pictureSize, 0);
        m_cells.push_back({pictures.reserve(emoji, window()->effectiveDevicePixelRatio(), m_isByFont)});
        connect(m_cells.back().picture.get(), &EmojiPicture::arrived, this, &QQuickItem::update, Qt::UniqueConnection);
    }
    for (int i = firstBefore; i < endBefore; ++i) {
        if (i < first || i >= end)
            disconnect(before[i - firstBefore].picture.get(), nullptr, this, nullptr);
    }
    // A round that is already due goes through whatever cells are there by then, the new ones
    // included.
    if (!m_asking.isActive())
        ask();
    // Not started afresh while it runs: steady scrolling would put the drawing off again and
    // again. Where the font draws anyway, there is nothing to wait for.
    if (!m_patience.isActive())
        m_patience.start(m_isByFont ? milliseconds(0) : s_patience, [this] { draw(); });
    update();
}

// What has passed by meanwhile is never fetched.
void EmojiGrid::ask()
{
    QQmlEngine *engine = qmlEngine(this);
    if (!engine)
        return;                             // a Loader has given this up already
    int asked = 0;
    for (Cell &cell : m_cells) {
        if (cell.isAsked)
            continue;
        // The fifth cell not yet asked for ends the round and stays unmarked for the next: ten new
        // cells take rounds of 4, 4 and 2.
        if (asked++ == s_askedPerFrame) {
            m_asking.start(s_frame, [this] { ask(); });
            return;
        }
        cell.isAsked = true;
        cell.picture->load(*engine);
    }
}

void EmojiGrid::draw()
{
    QQmlEngine *engine = qmlEngine(this);
    if (!engine)
        return;
    EmojiPictures &pictures = *engineObject<EmojiPictures>(engine);
    for (const Cell &cell : m_cells) {
        // Pictures that have arrived during the wait are left alone.
        if (!cell.picture->texture())
            inBackground(pictures.draw(cell.picture));
    }
}

QSGNode *EmojiGrid::updatePaintNode(QSGNode *all, UpdatePaintNodeData *)
{
    if (!all)
        all = new QSGNode;
    const qreal ratio = window()->effectiveDevicePixelRatio();
    // Moves a place to the nearest whole device pixel, as pictures between two would blur: at a
    // ratio of 1.5, 10.5 is pixel 15.75, which becomes 16, or about 10.67.
    const auto sharp = [ratio](qreal place) { return std::round(place * ratio) / ratio; };
    // Nodes aren't tied to cells: they are used again in order, and each gets its texture and
    // place anew. A cell without a texture takes none.
    QSGNode *next = all->firstChild();
    for (int i = 0; i < int(m_cells.size()); ++i) {
        QSGTexture *texture = scene::textureOf(m_cells[i].picture->texture(), *this);
        if (!texture)
            continue;
        auto *node = next ? static_cast<QSGImageNode *>(next) : window()->createImageNode();
        const QPointF center = cellRect(m_first + i).center();
        node->setTexture(texture);
        node->setRect(sharp(center.x() - m_pictureSize / 2), sharp(center.y() - m_pictureSize / 2), m_pictureSize, m_pictureSize);
        node->setFiltering(QSGTexture::Linear);
        if (!next)
            all->appendChildNode(node);     // only now: Qt's own renderer for machines without OpenGL reads its picture at once
        next = node->nextSibling();
    }
    // More nodes than textures are left after scrolling or a new layout. The next one is read
    // before its predecessor is deleted.
    while (next)
        delete std::exchange(next, next->nextSibling());
    return all;
}
