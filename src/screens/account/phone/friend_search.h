#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// Looks for the people of the user's address book among those of the service.
class FriendSearch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isBusy MEMBER m_isBusy NOTIFY changed)

public:
    using QObject::QObject;

    Q_INVOKABLE void start();

signals:
    void changed();
    void finished();                        // a toast says how it went

private:
    QCoro::Task<> run();

    bool m_isBusy = false;
    Turns m_life;
};
