/*
 * Turns a list of messages into model rows, with a sign at either end where more can be fetched.
 * update() builds the new rows, reusing unchanged records, and hands them to SnapshotModel as a
 * snapshot.
 */
#include "conversation_rows.h"

void ConversationRows::update(const MessageList &messages, bool hasOlder, bool hasNewer)
{
    QHash<qint64, const RecordPtr *> known;
    known.reserve(rowCount());
    for (int row = 0; row < rowCount(); ++row)
        known.insert(at(row)->id, &at(row));

    std::vector<RecordPtr> rows;
    rows.reserve(size_t(messages.size()) + 2);
    const auto add = [&](const ConversationRow &row) {
        // An equal row keeps its old record, so the same pointer stands for an unchanged row.
        const RecordPtr *old = known.value(row.id);
        rows.push_back(old && **old == row ? *old : std::make_shared<const ConversationRow>(row));
    };
    if (hasOlder)
        add({olderSign, {}});
    for (const MessagePtr &message : messages)
        add({message->id, message});
    if (hasNewer)
        add({newerSign, {}});

    // Holds pointers into rows, which must therefore stay alive and unchanged until show()
    // returns.
    Snapshot snapshot;
    snapshot.reserve(rows.size());
    for (const RecordPtr &row : rows)
        snapshot.push_back(&row);
    show(snapshot);
}

QVariant ConversationRows::data(const QModelIndex &index, int role) const
{
    return role == MessageRole ? QVariant::fromValue(at(index.row())->message) : SnapshotModel::data(index, role);
}
