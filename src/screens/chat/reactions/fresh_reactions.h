#pragma once

#include "utils/clock.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QSet>
#include <QtQml/qqmlregistration.h>

class ConversationList;
class SessionProviders;

// Leads through the reactions to the user's messages that are still unseen, and knows for a moment to which messages
// somebody has just reacted.
class FreshReactions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(int unseen READ unseen NOTIFY unseenChanged)            // how many messages have some

public:
    FreshReactions(SessionProviders &providers, ConversationList &list, qint64 chatId);

    void open();                                            // the chat can be seen
    int unseen() const { return int(m_unseen.size()); }
    Q_INVOKABLE void showNext();
    Q_INVOKABLE bool isMarked(qint64 messageId) const { return m_marked.contains(messageId); }
    bool isOwn(qint64 messageId) const { return m_own.contains(messageId); }
    QCoro::Task<> noteOwn(qint64 messageId);                // the user has just reacted to it
    QCoro::Task<> mark(QList<qint64> messageIds, milliseconds time);

signals:
    void unseenChanged();
    void markedChanged();

private:
    void onReaction(qint64 messageId, qint64 userId);
    void follow();
    bool isInSight(qint64 messageId) const;
    QCoro::Task<> showMessage(qint64 messageId);

    SessionProviders &m_providers;
    ConversationList &m_list;
    const qint64 m_chatId;
    QList<qint64> m_unseen;                                 // message ids, the next first
    QSet<qint64> m_marked;
    QSet<qint64> m_own;
    Turns m_life;
};
