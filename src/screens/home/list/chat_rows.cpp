/*
 * Shows a long list of chats with only as many items as the view and its margins need. Changes of
 * data, size or scroll position just ask for a polish, and updatePolish then does the work in one
 * pass: publish the order, move the rows, drop those out of range, refresh the rest and add what
 * is missing. Dropped items become spares and are used again. When a chat changes its place, its
 * row gets a slide, which travel advances step by step while m_travel runs. ChatOrder is the
 * shared memory of where chats were.
 */
#include "chat_rows.h"

#include "utils/debug_log_service.h"

namespace {
constexpr qreal topPadding = 4;
constexpr qreal bottomPadding = 80;
constexpr qreal lookahead = 250;            // rows are ready, with their pictures, before they come into sight
}

ChatRows::ChatRows(QQuickItem *parent) : QQuickItem(parent) {}

void ChatRows::setChats(ListedChats *chats)
{
    m_chats = chats;
    connect(chats, &ListedChats::rowsChanged, this, &ChatRows::refresh);
    emit chatsChanged();
    refresh();
}

void ChatRows::setSelectedId(qint64 chatId)
{
    m_selectedId = chatId;
    // The items are updated directly; a row made later gets its selection in show.
    for (const Row &row : m_rows)
        row.item->setSelected(row.item->chatId() == chatId);
    emit selectedIdChanged();
}

void ChatRows::setCurrentId(qint64 chatId)
{
    if (std::exchange(m_currentId, chatId) == chatId)
        return;
    for (const Row &row : m_rows)
        row.item->setCurrent(row.item->chatId() == chatId);
    emit currentIdChanged();
}

int ChatRows::indexOfCurrent() const
{
    // The keyboard's row comes first, then the selected chat, and the top row if neither is in the
    // order.
    return m_chats->order().indexOf(m_currentId != 0 ? m_currentId : m_selectedId).value_or(0);
}

bool ChatRows::step(int rows)
{
    const ChatListModel &chats = m_chats->model();
    // The target is kept inside the list: from row 8 of 10, a step of 5 ends at row 9. In an empty
    // list it becomes 0, which the next test turns down.
    const int index = indexOfCurrent(), next = std::clamp(index + rows, 0, std::max(0, chats.rowCount() - 1));
    if (next >= chats.rowCount() || (next == index && m_currentId != 0))
        return false;
    setCurrentId(chats.at(next)->id);
    return true;
}

void ChatRows::setRow(QQmlComponent *row)
{
    if (std::exchange(m_row, row) == row)
        return;
    // Items of the former component can't serve the new one, so shown and spare ones alike are
    // given up. deleteLater lets an item finish an event it may be handling.
    for (const Row &old : m_rows)
        m_spareItems.push_back(old.item);
    for (ChatRowItem *item : m_spareItems)
        item->deleteLater();
    m_rows.clear();
    m_spareItems.clear();
    emit rowChanged();
    polish();
}

void ChatRows::setRowHeight(qreal height)
{
    m_rowHeight = height;
    emit rowHeightChanged();
    refresh();
}

void ChatRows::setViewTop(qreal top)
{
    m_viewTop = top;
    emit viewChanged();
    polish();
}

void ChatRows::setViewHeight(qreal height)
{
    m_viewHeight = height;
    emit viewChanged();
    polish();
}

void ChatRows::geometryChange(const QRectF &newGeometry, const QRectF &oldGeometry)
{
    QQuickItem::geometryChange(newGeometry, oldGeometry);
    for (const Row &row : m_rows)
        row.item->setWidth(newGeometry.width());
}

void ChatRows::refresh()
{
    // Tells updatePolish that order and looks must be read again; scrolling alone leaves the flag
    // as it is.
    m_isDataNew = true;
    polish();
}

void ChatRows::updatePolish()
{
    // QML sets the properties one by one, so polishing waits until the list, the component and a
    // height are there.
    if (!m_chats || !m_row || m_rowHeight <= 0)
        return;
    // Rows must have their new indexes before it is decided which of them stay.
    if (m_isDataNew)
        followOrder();
    const int last = m_chats->model().rowCount() - 1;
    // With rows of 70, y = 200 gives (200 - 4) / 70 = 2.8, so row 2. Places above or below the
    // list give the first or last row.
    const auto rowAt = [&](qreal y) { return std::clamp(int(std::floor((y - topPadding) / m_rowHeight)), 0, std::max(last, 0)); };
    const int firstShown = rowAt(m_viewTop - lookahead);
    // For an empty list last is -1, so this is -1 as well and the range from 0 holds nothing.
    const int lastShown = std::min(last, rowAt(m_viewTop + m_viewHeight + lookahead));
    dropRows(firstShown, lastShown);
    // Comes after dropRows, because show reads the model at the row's index, and that is -1 for a
    // chat that has gone. Rows added below are filled there.
    if (std::exchange(m_isDataNew, false)) {
        for (Row &row : m_rows)
            show(row);
    }
    addRows(firstShown, lastShown);
    // Spares are hidden at the end, so an item used again in this pass doesn't vanish in between.
    for (ChatRowItem *item : m_spareItems)
        item->setVisible(false);
}

void ChatRows::followOrder()
{
    const ChatListModel &chats = m_chats->model();
    std::vector<qint64> ids(size_t(chats.rowCount()));
    for (size_t i = 0; i < ids.size(); ++i)
        ids[i] = chats.at(int(i))->id;
    // Published before moveRows, which compares the rows with this order.
    m_chats->order().publishOrder(ids);
    // Twenty rows of 70 give 4 + 1400 + 80 = 1484; an empty list takes no height at all.
    setImplicitHeight(ids.empty() ? 0 : topPadding + qreal(ids.size()) * m_rowHeight + bottomPadding);
    moveRows();
}

void ChatRows::moveRows()
{
    const ChatOrder &order = m_chats->order();
    const int seenLength = std::exchange(m_seenLength, order.length());
    for (Row &row : m_rows) {
        // A chat no longer in the order gets -1, which makes dropRows release its row.
        const int index = order.indexOf(row.item->chatId()).value_or(-1);
        if (index >= 0 && index != row.index)
            slide(row, row.index - index, seenLength);
        row.index = index;
        place(row);
    }
}

void ChatRows::slide(Row &row, int rowsUp, int seenLength)
{
    const ChatOrder &order = m_chats->order();
    DebugLogService::general(QStringLiteral("chatlist row %1 moved=%2 quiet=%3 hold=%4 len=%5/%6 extent=%7")
                                 .arg(row.item->chatId()).arg(rowsUp)
                                 .arg(QVariant(order.isQuiet()).toString(), QVariant(order.holdsRows()).toString())
                                 .arg(order.length()).arg(seenLength).arg(m_rowHeight));
    // The last argument says whether the list has grown or shrunk since its rows were last placed.
    row.slide.applyMove(rowsUp, m_rowHeight, order, seenLength >= 0 && seenLength != order.length());
    m_travel.start();
}

void ChatRows::dropRows(int first, int last)
{
    const auto stays = [&](const Row &row) {
        // A sliding row may belong outside the range and yet still be crossing the view, so it is
        // kept until it is out of sight.
        return row.index >= 0 && ((row.index >= first && row.index <= last) || canBeSeen(row));
    };
    const auto gone = std::stable_partition(m_rows.begin(), m_rows.end(), stays);
    for (auto row = gone; row != m_rows.end(); ++row)
        m_spareItems.push_back(row->item);
    m_rows.erase(gone, m_rows.end());
}

void ChatRows::addRows(int first, int last)
{
    // Marks which places of the range have a row already; the max keeps an empty range from giving
    // a negative size.
    std::vector<bool> isThere(size_t(std::max(0, last - first + 1)));
    for (const Row &row : m_rows) {
        if (row.index >= first && row.index <= last)
            isThere[size_t(row.index - first)] = true;
    }
    for (int index = first; index <= last; ++index) {
        if (isThere[size_t(index - first)])
            continue;
        Row row{takeItem(), index, {}};
        if (!row.item)
            return;
        row.item->setChatId(m_chats->model().at(index)->id);
        // A chat that had no row before can still slide in: if it has just jumped from row 40 to
        // row 0, this gives 40.
        if (const auto rowsUp = m_chats->order().justMovedBy(row.item->chatId()))
            slide(row, *rowsUp, m_seenLength);
        show(row);
        place(row);
        row.item->setVisible(true);
        m_rows.push_back(row);
    }
}

ChatRowItem *ChatRows::takeItem()
{
    if (!m_spareItems.empty()) {
        ChatRowItem *item = m_spareItems.back();
        m_spareItems.pop_back();
        // A spare misses changes of width, since geometryChange reaches only the rows in use.
        item->setWidth(width());
        return item;
    }
    // Creation is split in two so that the parents and the width are set before the component
    // completes.
    QObject *object = m_row->beginCreate(m_row->creationContext());
    auto *item = qobject_cast<ChatRowItem *>(object);
    if (!item) {
        qWarning("no row can be made: %s", qUtf8Printable(m_row->errorString()));
        return nullptr;
    }
    // The first parent owns the object, the second puts it into the scene; the item needs both.
    item->setParent(this);
    item->setParentItem(this);
    item->setWidth(width());
    m_row->completeCreate();
    return item;
}

void ChatRows::show(Row &row)
{
    row.item->chat()->show(m_chats->lookOf(*m_chats->model().at(row.index)));
    row.item->setSelected(row.item->chatId() == m_selectedId);
    row.item->setCurrent(row.item->chatId() == m_currentId);
}

void ChatRows::travel()
{
    bool isMoving = false;
    for (Row &row : m_rows) {
        // advance stands first so that it runs for every row, even after one is known to be
        // moving.
        isMoving = row.slide.advance() || isMoving;
        place(row);
    }
    if (!isMoving)
        m_travel.stop();
    // A row that has slid out of sight can now be dropped, which is for updatePolish to find.
    polish();
}

void ChatRows::place(const Row &row)
{
    row.item->setY(placeOf(row.index) + row.slide.offset());
    row.item->setOpacity(row.slide.opacity());
    // A positive offset means that the row is still below its place and on its way up.
    row.item->setRising(row.slide.offset() > 0);
    row.item->setLast(row.index == m_chats->model().rowCount() - 1);
}

// On whole pixels, for sharp text.
qreal ChatRows::placeOf(int index) const
{
    return std::round(topPadding + index * m_rowHeight);
}

bool ChatRows::canBeSeen(const Row &row) const
{
    const qreal top = placeOf(row.index) + row.slide.offset();
    // Rows at rest don't count here, as the range alone decides about them. A sliding one counts
    // as soon as a part of it overlaps the view.
    return row.slide.offset() != 0 && top < m_viewTop + m_viewHeight && top + m_rowHeight > m_viewTop;
}
