/*
 * Holds the rows of pinned messages and tells whether a new list differs from the last. An
 * unchanged message keeps its old record, so comparing pointers is enough.
 */
#include "pinned_rows.h"

bool PinnedRows::show(const QList<PinnedMessage> &messages)
{
    bool isNew = messages.size() != rowCount();
    std::vector<RecordPtr> records;
    for (const PinnedMessage &message : messages) {
        RecordPtr record;
        for (int row = 0; row < rowCount() && !record; ++row) {
            if (*at(row) == message)
                record = at(row);
        }
        if (!record)
            record = std::make_shared<const PinnedMessage>(message);
        // A longer list has set isNew by its size already, so at() isn't asked for a row that
        // doesn't exist.
        isNew = isNew || record != at(int(records.size()));
        records.push_back(record);
    }
    Snapshot next;
    // The snapshot points into `records`, so it is filled only once that has stopped growing, and
    // is valid only within this method.
    for (const RecordPtr &record : records)
        next.push_back(&record);
    SnapshotModel::show(next);
    return isNew;
}

QVariant PinnedRows::data(const QModelIndex &index, int role) const
{
    if (role == RecordRole && checkIndex(index, CheckIndexOption::IndexIsValid))
        return QVariant::fromValue(*at(index.row()));
    return SnapshotModel::data(index, role);
}
