#pragma once

#include <QAbstractListModel>
#include <QHash>

#include <algorithm>
#include <memory>
#include <vector>

// A list model that goes from one snapshot of records to the next: it tells rows that came, went, moved and changed,
// with as few moves as there can be, and never a reset. What did not change is known by its record alone, so that a
// long list costs little more than a short one.
template<typename Record>
class SnapshotModel : public QAbstractListModel
{
public:
    using RecordPtr = std::shared_ptr<const Record>;
    using Snapshot = std::vector<const RecordPtr *>;
    enum Role { IdRole = Qt::UserRole, RecordRole, FirstFreeRole };     // `recordId` and `record`; a screen adds its own

    using QAbstractListModel::QAbstractListModel;

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_rows.size()); }
    const RecordPtr &at(int row) const { return m_rows.at(size_t(row)); }
    QVariant data(const QModelIndex &index, int role) const override
    {
        if (!checkIndex(index, CheckIndexOption::IndexIsValid))
            return {};
        const RecordPtr &record = at(index.row());
        return role == IdRole ? QVariant(record->id) : role == RecordRole ? QVariant::fromValue(record) : QVariant();
    }
    QHash<int, QByteArray> roleNames() const override { return {{IdRole, "recordId"}, {RecordRole, "record"}}; }

protected:
    void show(const Snapshot &next)
    {
        int first = 0, end = int(next.size()), oldEnd = int(m_rows.size());
        while (first < end && first < oldEnd && m_rows[size_t(first)] == *next[size_t(first)])
            ++first;
        while (end > first && oldEnd > first && m_rows[size_t(oldEnd - 1)] == *next[size_t(end - 1)])
            --end, --oldEnd;
        if (first == end && first == oldEnd)
            return;
        const std::vector<int> origin = origins(next, first, end, oldEnd);
        std::vector<bool> stays(size_t(oldEnd - first));
        for (const int old : origin) {
            if (old >= 0)
                stays[size_t(old - first)] = true;
        }
        move(origin, removeOthers(stays, first), first);
        insert(next, origin, first);
        tellChanges(next, first, end);
    }

    // The id under which a record that is new here may have stood so far; 0 = none.
    virtual qint64 formerId(const Record &) const { return 0; }

private:
    // For each row of `next` between `first` and `end`: the old row that it continues, or -1.
    std::vector<int> origins(const Snapshot &next, int first, int end, int oldEnd) const
    {
        constexpr int nearby = 16;
        std::vector<int> origin(size_t(end - first), -1);
        std::vector<bool> isTaken(size_t(oldEnd - first));
        std::vector<int> open;
        for (int row = first, expected = first; row < end; ++row) {
            const int limit = std::min(oldEnd, expected + nearby);
            int old = expected;
            while (old < limit && m_rows[size_t(old)] != *next[size_t(row)])
                ++old;
            if (old == limit) {
                open.push_back(row);
                continue;
            }
            origin[size_t(row - first)] = old;
            isTaken[size_t(old - first)] = true;
            expected = old + 1;
        }
        QHash<qint64, int> left;
        for (int old = first; old < oldEnd && !open.empty(); ++old) {
            if (!isTaken[size_t(old - first)])
                left.insert(m_rows[size_t(old)]->id, old);
        }
        for (const int row : open) {
            const Record &record = **next[size_t(row)];
            auto old = left.find(record.id);
            if (old == left.end())
                old = left.find(formerId(record));
            if (old != left.end()) {
                origin[size_t(row - first)] = *old;
                left.erase(old);
            }
        }
        return origin;
    }

    // Answers the old rows that are left, in order.
    std::vector<int> removeOthers(const std::vector<bool> &stays, int first)
    {
        std::vector<int> left;
        for (int i = 0; i < int(stays.size()); ++i) {
            if (stays[size_t(i)])
                left.push_back(first + i);
        }
        for (int last = int(stays.size()) - 1; last >= 0; --last) {
            if (stays[size_t(last)])
                continue;
            int begin = last;
            while (begin > 0 && !stays[size_t(begin - 1)])
                --begin;
            beginRemoveRows({}, first + begin, first + last);
            m_rows.erase(m_rows.begin() + first + begin, m_rows.begin() + first + last + 1);
            endRemoveRows();
            last = begin;
        }
        return left;
    }

    // `places` tells which old row stands where. Rows that already follow each other in the new order stay.
    void move(const std::vector<int> &origin, std::vector<int> places, int first)
    {
        std::vector<int> order;
        std::copy_if(origin.begin(), origin.end(), std::back_inserter(order), [](int old) { return old >= 0; });
        if (order == places)
            return;
        const std::vector<bool> isFixed = longestRun(order);
        for (size_t i = 0; i < order.size(); ++i) {
            if (isFixed[i])
                continue;
            const auto next = std::find(isFixed.begin() + ptrdiff_t(i), isFixed.end(), true) - isFixed.begin();
            const auto from = std::find(places.begin(), places.end(), order[i]) - places.begin();
            const auto to = next == ptrdiff_t(order.size())
                ? ptrdiff_t(places.size())
                : std::find(places.begin(), places.end(), order[size_t(next)]) - places.begin();
            if (to == from + 1)
                continue;
            beginMoveRows({}, first + int(from), first + int(from), {}, first + int(to));
            shift(places.begin(), from, to);
            shift(m_rows.begin() + first, from, to);
            endMoveRows();
        }
    }

    template<typename Iterator>
    static void shift(Iterator rows, ptrdiff_t from, ptrdiff_t to)
    {
        if (to > from)
            std::rotate(rows + from, rows + from + 1, rows + to);
        else
            std::rotate(rows + to, rows + from, rows + from + 1);
    }

    // Marks the longest selection that ascends.
    static std::vector<bool> longestRun(const std::vector<int> &order)
    {
        std::vector<size_t> ends;               // where the best run of each length ends
        std::vector<size_t> previous(order.size());
        for (size_t i = 0; i < order.size(); ++i) {
            auto place = ends.end();
            if (!ends.empty() && order[ends.back()] > order[i])
                place = std::partition_point(ends.begin(), ends.end(), [&](size_t end) { return order[end] < order[i]; });
            previous[i] = place == ends.begin() ? i : *(place - 1);
            if (place == ends.end())
                ends.push_back(i);
            else
                *place = i;
        }
        std::vector<bool> marks(order.size());
        for (size_t length = ends.size(), i = ends.back(); length > 0; --length, i = previous[i])
            marks[i] = true;
        return marks;
    }

    void insert(const Snapshot &next, const std::vector<int> &origin, int first)
    {
        for (int i = 0; i < int(origin.size()); ++i) {
            if (origin[size_t(i)] >= 0)
                continue;
            int end = i;
            while (end < int(origin.size()) && origin[size_t(end)] < 0)
                ++end;
            beginInsertRows({}, first + i, first + end - 1);
            m_rows.insert(m_rows.begin() + first + i, size_t(end - i), RecordPtr());
            for (int row = first + i; row < first + end; ++row)
                m_rows[size_t(row)] = *next[size_t(row)];
            endInsertRows();
            i = end - 1;
        }
    }

    void tellChanges(const Snapshot &next, int first, int end)
    {
        for (int row = first; row < end; ++row) {
            const int begin = row;
            for (; row < end && m_rows[size_t(row)] != *next[size_t(row)]; ++row)
                m_rows[size_t(row)] = *next[size_t(row)];
            if (row > begin)
                emit dataChanged(index(begin), index(row - 1));
        }
    }

    std::vector<RecordPtr> m_rows;
};
