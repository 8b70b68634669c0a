#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QSet>

class ChatProvider;

// The messages that somebody reacted to a moment ago.
class FreshReactions : public QObject
{
    Q_OBJECT

public:
    explicit FreshReactions(ChatProvider &chats);

    void noteOwn(qint64 messageId);                         // the user has just reacted to it
    bool contains(qint64 messageId) const { return m_all.contains(messageId); }
    bool isOwn(qint64 messageId) const { return m_own.contains(messageId); }

signals:
    void changed();

private:
    QCoro::Task<> show(qint64 messageId, bool isOwn);

    QSet<qint64> m_all;
    QSet<qint64> m_own;
    Turns m_life;
};
