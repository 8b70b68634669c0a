#pragma once

#include "pinned_message.h"
#include "providers/chat/snapshot_model.h"

// The pinned messages of a chat, newest pin first. Those that stay keep their rows.
class PinnedRows : public SnapshotModel<PinnedMessage>
{
public:
    bool show(const QList<PinnedMessage> &messages);        // answers whether anything is new
    PinnedMessage message(int row) const { return row < rowCount() ? *at(row) : PinnedMessage(); }

    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{IdRole, "recordId"}, {RecordRole, "message"}}; }
};
