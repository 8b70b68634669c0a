#pragma once

#include "chat_table.h"
#include "utils/snapshot_model.h"

class ChatProvider;

// The rows of the chat list: every chat in order, without the chat with oneself and, unless asked for, without the
// hidden ones.
class ChatListModel : public SnapshotModel<Chat>
{
    Q_OBJECT
    Q_PROPERTY(bool showsHidden READ showsHidden WRITE setShowsHidden NOTIFY showsHiddenChanged)
public:
    explicit ChatListModel(ChatProvider &chats, QObject *parent = nullptr);

    bool showsHidden() const { return m_showsHidden; }
    void setShowsHidden(bool showsHidden);

signals:
    void showsHiddenChanged();

private:
    void update();

    ChatProvider &m_chats;
    bool m_showsHidden = false;
};
