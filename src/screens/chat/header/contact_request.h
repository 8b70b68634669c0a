#pragma once

#include "screens/chat/chat_follower.h"
#include "utils/turns.h"

#include <QCoroTask>

class ContactActions;

// The wish of the other side of a personal chat to become a contact, and the user's answer to it.
class ContactRequest : public ChatFollower
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY changed)
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY changed)      // an answer is on its way
    Q_PROPERTY(QString name READ name NOTIFY changed)

public:
    bool isOpen() const { return m_isOpen; }
    bool isBusy() const { return m_isBusy; }
    const QString &name() const { return m_name; }

    Q_INVOKABLE void accept();
    Q_INVOKABLE void reject();
    Q_INVOKABLE void block();

signals:
    void blocked();                                         // the chat is to be left

protected:
    void refresh() override;

private:
    using Action = QCoro::Task<bool> (ContactActions::*)(qint64 userId);
    QCoro::Task<> answer(Action action);

    bool m_isOpen = false;
    bool m_isBusy = false;
    QString m_name;
    Turns m_life;
};
