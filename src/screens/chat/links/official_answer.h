#pragma once

#include "providers/chat/messages/message_order.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// The user's answer to a question of the service's own account, on its way.
class OfficialAnswer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isSending READ isSending NOTIFY changed)

public:
    bool isSending() const { return m_isSending; }
    // What is no answer but the address of a page is opened.
    Q_INVOKABLE void give(const QString &address, const MessagePtr &question);

signals:
    void changed();

private:
    QCoro::Task<> send(QString address, qint64 chatId);
    void setSending(bool isSending);

    bool m_isSending = false;
    Turns m_life;
};
