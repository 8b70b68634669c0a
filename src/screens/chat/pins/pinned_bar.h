#pragma once

#include "pinned_rows.h"
#include "models/chat.h"
#include "providers/chat/messages/message_order.h"

#include <QCoroTask>

class ConversationList;
class SessionProviders;

// The pinned messages of an open chat: the one that its bar shows, all of them for the sheet, and the question that
// comes before each change.
class PinnedBar : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(int index READ index NOTIFY changed)                         // of the one that is shown
    Q_PROPERTY(PinnedMessage shown READ shown NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *all READ all CONSTANT)
    Q_PROPERTY(bool isPinning READ isPinning NOTIFY asked)                  // else it asks whether to unpin
    Q_PROPERTY(QString questionText READ questionText NOTIFY asked)         // the message's

public:
    PinnedBar(SessionProviders &providers, ConversationList &list, const Chat &opened);

    int count() const { return m_all.rowCount(); }
    int index() const { return m_index; }
    PinnedMessage shown() const { return m_all.message(m_index); }
    QAbstractItemModel *all() { return &m_all; }
    bool isPinning() const { return m_question.isPinning; }
    QString questionText() const;

    Q_INVOKABLE void follow();                              // goes to the one that is shown; the next older one is shown then
    Q_INVOKABLE void open(int index);
    Q_INVOKABLE void loadAll();                             // those of which only the id is known

    void askToToggle(const MessagePtr &message);            // pins it, or takes its pin away, once the user agrees
    Q_INVOKABLE void askToUnpin(qint64 messageId);
    Q_INVOKABLE void confirm();

signals:
    void changed();
    void asked();

private:
    struct Question
    {
        qint64 messageId = 0;
        MessagePtr message;                                 // null while it isn't known
        bool isPinning = false;
    };

    void refresh();
    MessagePtr messageOf(qint64 id) const;                  // null when it has to be fetched
    void load(qint64 id);
    void loadShown();
    void ask(const Question &question);
    QCoro::Task<> pin(MessagePtr message);
    QCoro::Task<> unpin(qint64 messageId);

    SessionProviders &m_providers;
    ConversationList &m_list;
    const qint64 m_chatId;
    const bool m_isChannel;                                 // those show no pins
    PinnedRows m_all;
    int m_index = 0;
    Question m_question;
};
