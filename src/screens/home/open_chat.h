#pragma once

#include "providers/chat/list/chat_table.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QtQml/qqmlregistration.h>

class ChatProvider;

// Which chat stands beside the list, and at which message it opens.
class OpenChat : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(qint64 id READ id NOTIFY changed)                            // 0 = none is open
    Q_PROPERTY(ChatPtr record READ record NOTIFY changed)
    Q_PROPERTY(qint64 targetMessageId READ targetMessageId NOTIFY changed)  // 0 = none in particular
    Q_PROPERTY(bool isSelfChat READ isSelfChat NOTIFY changed)
    Q_PROPERTY(bool isFromNotification MEMBER m_isFromNotification NOTIFY changed)  // while it opens

public:
    explicit OpenChat(ChatProvider &chats);

    qint64 id() const { return m_chat ? m_chat->id : 0; }
    const ChatPtr &record() const { return m_chat; }
    qint64 targetMessageId() const { return m_targetMessageId; }
    bool isSelfChat() const;

    void open(const ChatPtr &chat, qint64 targetMessageId = 0);
    Turn choose() { return m_choices.next(); }          // one that has to be fetched first: it opens unless another did
    Q_INVOKABLE void select(qint64 chatId);
    Q_INVOKABLE void selectSelfChat();                  // which may have to be made first
    Q_INVOKABLE void close();

signals:
    void changed();
    void opened();                                      // also the one that was open already

private:
    void follow();
    QCoro::Task<> obtainSelfChat();

    ChatProvider &m_chats;
    ChatPtr m_chat;
    bool m_isListed = false;
    qint64 m_targetMessageId = 0;
    bool m_isFromNotification = false;
    Turns m_choices;
};
