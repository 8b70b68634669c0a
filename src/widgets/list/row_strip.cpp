#include "row_strip.h"

#include <cmath>

namespace {
constexpr qreal builtAround = 1600;             // beyond what is seen, on either side
constexpr qreal keptAround = builtAround + 400;
constexpr qreal usualHeight = 70;
constexpr qreal farAway = 1e6;
}

void RowStrip::setSource(QAbstractItemModel *model, QQmlComponent *delegate)
{
    m_model = model;
    m_delegate = delegate;
    m_roles = model ? model->roleNames() : QHash<int, QByteArray>();
    m_rows.clear();
    m_rows.resize(model ? size_t(model->rowCount()) : 0);
    m_first = m_last = 0;
    m_start = m_end = 0;
    m_held = {count(), 0};
}

void RowStrip::setWidth(qreal width)
{
    m_width = width;
    for (Row &row : m_rows) {
        if (row.delegate)
            row.delegate->setWidth(width);
    }
}

void RowStrip::insert(int first, int last)
{
    const int added = last - first + 1;
    const bool isBeforeHeld = first < m_held.row || (first == m_held.row && !m_isReadAbove);
    std::vector<Row> rows;
    rows.resize(size_t(added));
    m_rows.insert(m_rows.begin() + first, std::make_move_iterator(rows.begin()), std::make_move_iterator(rows.end()));
    if (isBeforeHeld)
        m_held.row += added;
    if (first <= m_first || first < m_last)
        m_last += added;
    if (first <= m_first)
        m_first += added;
}

void RowStrip::remove(int first, int last)
{
    if (m_held.row > last) {
        m_held.row -= last - first + 1;
    } else if (m_held.row > first) {            // what lies above the gap stays
        const RowDelegate *top = delegateAt(first);
        m_held = {first, top ? top->y() : m_held.y};
    }
    m_rows.erase(m_rows.begin() + first, m_rows.begin() + last + 1);
    for (int *end : {&m_first, &m_last})
        *end = *end > last ? *end - (last - first + 1) : std::min(*end, first);
}

void RowStrip::move(int first, int last, int before)
{
    if (m_held.row >= first && m_held.row <= last) {
        const RowDelegate *bottom = delegateAt(last);
        m_held = {last + 1, bottom ? bottom->y() + bottom->height() : m_held.y};
    }
    const auto begin = m_rows.begin();
    const int moved = last - first + 1;
    if (before > last) {
        std::rotate(begin + first, begin + last + 1, begin + before);
        if (m_held.row > last && m_held.row < before)
            m_held.row -= moved;
    } else {
        std::rotate(begin + before, begin + first, begin + last + 1);
        if (m_held.row >= before && m_held.row < first)
            m_held.row += moved;
    }
}

void RowStrip::update(int first, int last, const QList<int> &roles)
{
    for (int row = first; row <= last; ++row) {
        if (RowDelegate *delegate = m_rows[size_t(row)].delegate.get())
            delegate->set(valuesOf(row, roles));
    }
}

void RowStrip::holdLast(Part seen)
{
    for (int row = m_last - 1; row >= m_first; --row) {
        const RowDelegate *delegate = delegateAt(row);
        if (!delegate || delegate->y() >= seen.bottom)
            continue;
        m_held = {row, delegate->y()};
        m_isReadAbove = delegate->y() > seen.top;
        return;
    }
}

// By guess, where nothing is built.
void RowStrip::holdEdgeNear(qreal y)
{
    const qreal usual = guess();
    const auto height = [&](int row) { return m_rows[size_t(row)].height < 0 ? usual : m_rows[size_t(row)].height; };
    while (m_held.row > 0 && m_held.y > y)
        m_held.y -= height(--m_held.row);
    while (m_held.row < count() && m_held.y + height(m_held.row) < y)
        m_held.y += height(m_held.row++);
}

void RowStrip::place(Part seen, int neededFrom)
{
    const qreal length = seen.bottom - seen.top;
    if (m_held.y < seen.top - length || m_held.y > seen.bottom + length)
        holdEdgeNear(seen.bottom);
    const auto put = [&](int row, qreal y) {
        RowDelegate &delegate = *m_rows[size_t(row)].delegate;
        delegate.place(y, y < seen.bottom && y + delegate.height() > seen.top);
    };
    const auto isWanted = [&](int row, qreal distance) {
        return distance < (delegateAt(row) ? keptAround : builtAround);
    };
    qreal y = m_held.y;
    for (m_last = m_held.row; m_last < count() && (isWanted(m_last, y - seen.bottom) || m_last >= neededFrom); ++m_last) {
        if (!build(m_last, y < seen.bottom || m_last >= neededFrom))
            break;
        put(m_last, y);
        y += m_rows[size_t(m_last)].height;
    }
    m_below = y - seen.bottom;
    m_end = y + lengthOf(m_last, count());
    y = m_held.y;
    for (m_first = m_held.row; m_first > 0 && isWanted(m_first - 1, seen.top - y); --m_first) {
        if (!build(m_first - 1, y > seen.top))
            break;
        y -= m_rows[size_t(m_first - 1)].height;
        put(m_first - 1, y);
    }
    m_above = seen.top - y;
    m_start = y - lengthOf(0, m_first);
    for (int row = 0; row < count(); ++row) {
        Row &other = m_rows[size_t(row)];
        const bool isAtWork = other.delegate && !other.delegate->isDone() && (row == m_first - 1 || row == m_last);
        if (other.delegate && (row < m_first || row >= m_last) && !isAtWork)
            other.delegate.reset();
    }
}

void RowStrip::moveBy(qreal distance)
{
    m_held.y += distance;
    m_start += distance;
    m_end += distance;
}

int RowStrip::rowOf(qint64 id) const
{
    const auto find = [&](int first, int end) {
        while (first < end && idOf(first) != id)
            ++first;
        return first < end ? first : -1;
    };
    const int built = find(m_first, m_last);            // most often it is one of these
    return built >= 0 ? built : std::max(find(0, m_first), find(m_last, count()));
}

qint64 RowStrip::idOf(int row) const
{
    return m_model->index(row, 0).data(Qt::UserRole).toLongLong();
}

const RowDelegate *RowStrip::delegateAt(int row) const
{
    const RowDelegate *delegate = row >= 0 && row < count() ? m_rows[size_t(row)].delegate.get() : nullptr;
    return delegate && delegate->isDone() ? delegate : nullptr;
}

const RowDelegate *RowStrip::placed(qint64 id) const
{
    const int row = rowOf(id);
    return row >= m_first && row < m_last ? delegateAt(row) : nullptr;
}

void RowStrip::begin(int row)
{
    if (m_rows[size_t(row)].delegate)
        return;
    // Whoever selects text across the rows goes by their places: one that has none yet lies beyond all that were begun before.
    const qreal firstY = (row < m_held.row ? -farAway : farAway) * ++m_begun;
    m_rows[size_t(row)].delegate = std::make_unique<RowDelegate>(*m_delegate, valuesOf(row, {}), m_content, m_width, firstY, m_list,
                                                                 [this] { goOn(); });
}

// The list asks for further rows with the next frame. What is left of the time until then goes to the row behind the one
// that has just been made.
void RowStrip::goOn()
{
    if (std::exchange(m_isBusy, true))
        return;
    const auto follow = [this](int made, int next, qreal distance) {
        const RowDelegate *delegate = delegateAt(made);
        if (delegate && next >= 0 && next < count() && distance + delegate->height() < builtAround)
            begin(next);
    };
    follow(m_first - 1, m_first - 2, m_above);
    follow(m_last, m_last + 1, m_below);
    m_isBusy = false;
}

bool RowStrip::build(int row, bool isNeeded)
{
    const bool wasBusy = std::exchange(m_isBusy, true);     // else one that is needed at once would bring along the next
    begin(row);
    RowDelegate &delegate = *m_rows[size_t(row)].delegate;
    if (isNeeded)
        delegate.finish();
    m_isBusy = wasBusy;
    if (!delegate.isDone())
        return false;
    m_rows[size_t(row)].height = delegate.height();
    return true;
}

qreal RowStrip::lengthOf(int first, int end) const
{
    const qreal usual = guess();
    qreal length = 0;
    for (int row = first; row < end; ++row)
        length += m_rows[size_t(row)].height < 0 ? usual : m_rows[size_t(row)].height;
    return length;
}

qreal RowStrip::guess() const
{
    qreal sum = 0;
    int known = 0;
    for (const Row &row : m_rows) {
        if (row.height < 0)
            continue;
        sum += row.height;
        ++known;
    }
    return known ? std::round(sum / known) : usualHeight;       // whole, or rows would lie between two pixels
}

QVariantMap RowStrip::valuesOf(int row, const QList<int> &roles) const
{
    QVariantMap values;
    const QModelIndex index = m_model->index(row, 0);
    for (auto role = m_roles.begin(); role != m_roles.end(); ++role) {
        if (roles.isEmpty() || roles.contains(role.key()))
            values.insert(QString::fromLatin1(*role), index.data(role.key()));
    }
    return values;
}
