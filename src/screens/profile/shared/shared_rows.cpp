#include "shared_rows.h"

#include "shared_item.h"

QList<Attachment> SharedRows::files() const
{
    QList<Attachment> all;
    all.reserve(rowCount());
    for (int row = 0; row < rowCount(); ++row)
        all.append(*at(row));
    return all;
}

void SharedRows::setFiles(const QList<Attachment> &files)
{
    std::vector<RecordPtr> records;
    records.reserve(size_t(files.size()));
    QHash<qint64, RecordPtr> others;                        // those that have not kept their place
    const auto recordOf = [&](const Attachment &file, int row) {
        if (others.isEmpty() && row < rowCount() && at(row)->id == file.id)
            return at(row);
        for (int old = others.isEmpty() ? row : rowCount(); old < rowCount(); ++old)
            others.insert(at(old)->id, at(old));
        return others.value(file.id);
    };
    for (const Attachment &file : files) {
        const RecordPtr known = recordOf(file, int(records.size()));
        const bool isSame = known && known->path == file.path && known->thumbnail == file.thumbnail;
        records.push_back(isSame ? known : std::make_shared<const Attachment>(file));
    }
    Snapshot next;
    for (const RecordPtr &record : records)
        next.push_back(&record);
    show(next);
}

void SharedRows::append(const QList<Attachment> &files)
{
    std::vector<RecordPtr> records;
    for (const Attachment &file : files)
        records.push_back(std::make_shared<const Attachment>(file));
    Snapshot next(size_t(rowCount()) + records.size());
    const RecordPtr **place = next.data();
    for (int row = 0, count = rowCount(); row < count; ++row)
        *place++ = &at(row);
    for (const RecordPtr &record : records)
        *place++ = &record;
    show(next);
}

int SharedRows::rowOf(qint64 attachmentId) const
{
    for (int row = 0; row < rowCount(); ++row) {
        if (at(row)->id == attachmentId)
            return row;
    }
    return -1;
}

QVariant SharedRows::data(const QModelIndex &index, int role) const
{
    if (role == RecordRole && checkIndex(index, CheckIndexOption::IndexIsValid))
        return QVariant::fromValue(SharedItem{*at(index.row())});
    return SnapshotModel::data(index, role);
}
