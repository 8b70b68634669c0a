/*
 * Turns a fresh list of found rows into a snapshot that reuses the records of rows that are
 * unchanged, and remembers by id which rows have already arrived.
 */
#pragma once

#include "found_row.h"
#include "utils/snapshot_model.h"

// The rows of the search's results. Each keeps its identity while it stays.
class FoundList : public SnapshotModel<FoundRow>
{
public:
    using SnapshotModel::SnapshotModel;

    void setRows(QList<FoundRow> rows)
    {
        // Set before the comparison below, since equality counts isFollowing: Header, ChatRow,
        // ChatRow gives false, false, true.
        for (qsizetype row = 1; row < rows.size(); ++row)
            rows[row].isFollowing = rows[row].kind == rows[row - 1].kind;
        QHash<qint64, RecordPtr> known;
        for (int row = 0; row < rowCount(); ++row)
            known.insert(at(row)->id, at(row));
        std::vector<RecordPtr> records;
        for (const FoundRow &row : rows) {
            const RecordPtr same = known.value(row.id);
            records.push_back(same && *same == row ? same : std::make_shared<const FoundRow>(row));
        }
        // A second pass, because next holds addresses of elements in records, which could move if
        // records still grew.
        Snapshot next;
        for (const RecordPtr &record : records)
            next.push_back(&record);
        show(next);
        // Ids that left are forgotten, so a row that comes back later arrives again.
        for (auto id = m_arrived.begin(); id != m_arrived.end();)
            id = std::any_of(rows.begin(), rows.end(), [&](const FoundRow &row) { return row.id == *id; }) ? std::next(id) : m_arrived.erase(id);
    }

    QVariant data(const QModelIndex &index, int role) const override
    {
        return role == RecordRole ? QVariant::fromValue(*at(index.row())) : SnapshotModel::data(index, role);
    }

    // Whether a row comes in now: only the first to ask is told.
    bool takeArrival(const FoundRow &row)
    {
        if (!row.appears || m_arrived.contains(row.id))
            return false;
        m_arrived.insert(row.id);
        return true;
    }

private:
    QSet<qint64> m_arrived;
};
