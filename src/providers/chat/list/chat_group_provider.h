#pragma once

#include "services/account/account_part.h"

#include <QList>
#include <QObject>

// A folder of chats. There are none yet: wherever one could be chosen, the choice does not appear.
struct ChatGroup
{
};

class ChatGroupProvider : public QObject, public AccountPart
{
    Q_OBJECT
public:
    using QObject::QObject;

    const QList<ChatGroup> &groups() const { return m_groups; }
    void forgetAccount() override;          // another account follows

signals:
    void changed();

private:
    QList<ChatGroup> m_groups;
};
