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
        QMultiHash<qint64, int> places;                     // of the present rows, by id
        for (int row = 0; row < this->rowCount(); ++row)
            places.insert(this->at(row)->id, row);
        bool isNew = values.size() != this->rowCount();
        std::vector<RecordPtr> records;
        for (const Record &value : values) {
            const qint64 id = value.id;
            RecordPtr record;
            for (auto place = places.constFind(id); place != places.cend() && place.key() == id && !record; ++place) {
                if (*this->at(place.value()) == value)
                    record = this->at(place.value());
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
