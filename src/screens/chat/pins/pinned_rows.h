#pragma once

#include "pinned_message.h"
#include "utils/value_rows.h"

// The pinned messages of a chat, newest pin first. Those that stay keep their rows.
class PinnedRows : public ValueRows<PinnedMessage>
{
public:
    PinnedMessage message(int row) const { return row < rowCount() ? *at(row) : PinnedMessage(); }

    QHash<int, QByteArray> roleNames() const override { return {{IdRole, "recordId"}, {RecordRole, "message"}}; }
};
