#pragma once

#include "snapshot_model.h"

// A SnapshotModel of small records that are made anew each time: what equals a row stays that row. QML has them by value.
template<typename Record>
class ValueRows : public SnapshotModel<Record>
{
    using Rows = SnapshotModel<Record>;
    using typename Rows::RecordPtr;
    using typename Rows::Snapshot;

public:
    bool show(const QList<Record> &values)                  // answers whether anything is new
    {
        bool isNew = values.size() != this->rowCount();
        std::vector<RecordPtr> records;
        int expected = 0;                                   // most follow each other as before: thousands are found at once
        for (const Record &value : values) {
            RecordPtr record;
            for (int i = 0; i < this->rowCount() && !record; ++i) {
                const int row = (expected + i) % this->rowCount();
                if (*this->at(row) == value) {
                    record = this->at(row);
                    expected = row + 1;
                }
            }
            if (!record)
                record = std::make_shared<const Record>(value);
            isNew = isNew || record != this->at(int(records.size()));
            records.push_back(record);
        }
        Snapshot next;
        for (const RecordPtr &record : records)
            next.push_back(&record);
        Rows::show(next);
        return isNew;
    }

    QVariant data(const QModelIndex &index, int role) const override
    {
        if (role == Rows::RecordRole && this->checkIndex(index, QAbstractItemModel::CheckIndexOption::IndexIsValid))
            return QVariant::fromValue(*this->at(index.row()));
        return Rows::data(index, role);
    }
};
