#pragma once

#include "message_store.h"
#include "utils/snapshot_model.h"

class ChatProvider;

// The messages of one chat as its window shows them, oldest first. The row of a message that was just sent stays the
// same one when the service has confirmed it.
class MessageListModel : public SnapshotModel<Message>
{
    Q_OBJECT
public:
    MessageListModel(ChatProvider &chats, qint64 chatId, QObject *parent = nullptr);

    qint64 chatId() const { return m_chatId; }

protected:
    qint64 formerId(const Message &message) const override;

private:
    void update();

    ChatProvider &m_chats;
    const qint64 m_chatId;
};
