#pragma once

#include "providers/chat/messages/message_order.h"
#include "utils/snapshot_model.h"

// One row of a conversation: a message or, without one, the sign that more is being fetched at that end.
struct ConversationRow
{
    qint64 id = 0;
    MessagePtr message;

    bool operator==(const ConversationRow &) const = default;
};

// The rows of a conversation, oldest first. A message that was just sent keeps its row when it is confirmed.
class ConversationRows : public SnapshotModel<ConversationRow>
{
public:
    enum Role { MessageRole = FirstFreeRole };              // `message`, null for the sign
    static constexpr qint64 olderSign = std::numeric_limits<qint64>::min();
    static constexpr qint64 newerSign = std::numeric_limits<qint64>::max();

    using FormerId = std::function<qint64(const Message &)>;
    explicit ConversationRows(FormerId formerId) : m_formerId(std::move(formerId)) {}

    void update(const MessageList &messages, bool hasOlder, bool hasNewer);

    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{IdRole, "recordId"}, {MessageRole, "message"}}; }

protected:
    qint64 formerId(const ConversationRow &row) const override { return row.message ? m_formerId(*row.message) : 0; }

private:
    FormerId m_formerId;
};
