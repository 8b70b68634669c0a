#pragma once

#include "providers/chat/messages/message_order.h"
#include "utils/turns.h"
#include "utils/worker.h"

#include <QCoroTask>
#include <QtQml/qqmlregistration.h>

class ConversationList;
class ConversationMessages;
class SessionProviders;

// Finds a text in an open chat and leads from one message that holds it to the next. What is stored is looked through
// at once; meanwhile the rest of the chat comes from the service.
class ChatSearch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY openChanged)
    Q_PROPERTY(QString text MEMBER m_text WRITE setText NOTIFY changed)
    Q_PROPERTY(bool hasQuery READ hasQuery NOTIFY changed)
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(int index READ index NOTIFY changed)                         // of the message that it stands on; or -1
    Q_PROPERTY(bool isLooking READ isLooking NOTIFY changed)                // there may be more
    Q_PROPERTY(bool isUnfinished READ isUnfinished NOTIFY changed)          // likewise, but the service didn't answer

public:
    ChatSearch(SessionProviders &providers, ConversationList &list, ConversationMessages &messages, qint64 chatId);

    bool isOpen() const { return m_isOpen; }
    void setText(const QString &text);
    bool hasQuery() const { return !m_query.isEmpty(); }
    int count() const { return int(m_hits.size()); }
    int index() const { return m_index; }
    qint64 currentHit() const { return m_hits.value(m_index); }            // 0 = none
    bool isLooking() const { return m_isLoading || m_isFinding; }
    bool isUnfinished() const { return m_isUnfinished; }

    Q_INVOKABLE void open();
    Q_INVOKABLE void close();
    Q_INVOKABLE void submit();                              // to the next one, or looks once more
    void find();                                            // from the newest message on
    Q_INVOKABLE void next();                                // towards older ones; from the oldest to the newest
    Q_INVOKABLE void previous();

signals:
    void openChanged();
    void changed();
    void focusWanted();

private:
    void clear();
    void shrinkWindow();
    void look();
    QCoro::Task<> loadHistory();
    void goOn();                                            // where the service didn't answer
    QCoro::Task<> findAsked();
    QCoro::Task<QList<qint64>> hitsOf(QString query);
    void take(const QList<qint64> &hits);
    void step(int distance);
    void stand(int index);
    void mark();

    SessionProviders &m_providers;
    ConversationList &m_list;
    ConversationMessages &m_messages;
    const qint64 m_chatId;

    bool m_isOpen = false;
    QString m_text;
    QString m_query;                                        // the text without the space around it
    QList<qint64> m_hits;                                   // newest first
    int m_index = -1;
    bool m_isLoading = false;                               // the chat's history
    bool m_isUnfinished = false;
    bool m_isFinding = false;
    bool m_isAsked = false;                                 // since the search that runs has begun
    bool m_startsAnew = false;                              // the next answer is to another question
    Worker m_reader;                                        // of what is in memory
    Turns m_openings;
    Turns m_life;
};
