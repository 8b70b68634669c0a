#pragma once

#include "chat_order.h"
#include "chat_row_item.h"
#include "providers/chat/list/chat_list_model.h"
#include "shown_chat.h"

class SessionProviders;

// The chats as the sidebar shows them: which ones, in what order, and how each looks.
class ListedChats : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)                // for the first time
    Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY changed)                    // as is known for sure
    Q_PROPERTY(ShownChat *selfChat READ selfChat CONSTANT)                  // stands above the others

public:
    ListedChats(SessionProviders &providers, const Texts &texts);

    int count() const { return m_count; }
    bool isLoading() const { return m_isLoading; }
    bool isEmpty() const { return m_isOpen && !m_isLoading && m_count == 0; }
    void setOpen();                                     // the stored chats are there
    ShownChat *selfChat() { return &m_selfChat; }
    void toggleHidden();                                // whether the list shows the hidden chats
    void coverHidden();

    // For the rows
    const ChatListModel &model() const { return m_model; }
    ChatOrder &order() { return m_order; }
    ChatRowLook lookOf(const Chat &chat) const;
    Q_INVOKABLE void dress(ChatRowItem *row) const;     // one that shows its chat elsewhere than in the list

signals:
    void changed();
    void rowsChanged();

private:
    void refresh();

    SessionProviders &m_providers;
    const Texts &m_texts;
    ChatListModel m_model;
    ChatOrder m_order;
    int m_count = 0;
    bool m_isLoading = false;
    bool m_isOpen = false;
    ShownChat m_selfChat;
};
