#pragma once

#include "recipient_choice.h"
#include "utils/deferred.h"
#include "utils/turns.h"
#include "widgets/engine/engine_object.h"

class SessionProviders;

// Sends messages on to other chats.
class Forwarding : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Forwarding(QQmlEngine &engine, SessionProviders &providers);
    ~Forwarding() override;
    static Forwarding *create(QQmlEngine *engine, QJSEngine *) { return engineObject<Forwarding>(engine); }

    // Asks the user where to, sends, and says how it went. Answers whether they are there now.
    QCoro::Task<bool> forwardTo(QList<qint64> messageIds, qint64 fromChatId);
    // The same, to chats that are known.
    QCoro::Task<bool> forward(QList<qint64> messageIds, QList<qint64> chatIds);
    // Only asks: the chosen chats, or none. `count` things are to be sent on; 0 = it isn't said how many.
    QCoro::Task<QList<qint64>> pickForwardRecipients(int count, qint64 excludedChatId = 0);

    // For the dialog that asks
    Q_INVOKABLE void offer(RecipientChoice *choice, qint64 excludedChatId) const;
    Q_INVOKABLE void answer(const RecipientChoice *choice);         // null: nothing was chosen

private:
    QQmlEngine &m_engine;
    SessionProviders &m_providers;
    Deferred<QList<qint64>> m_answer;
    Turns m_life;
};

// "21 сообщение", in both languages
QString messagesRu(qint64 number);
