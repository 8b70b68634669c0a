#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// Tells other chats of a channel.
class ChannelSharing : public QObject
{
    Q_OBJECT
    QML_ELEMENT

public:
    using QObject::QObject;

    Q_INVOKABLE void shareInApp(const QString &text);       // the user is asked where

private:
    QCoro::Task<> send(QString text);

    Turns m_life;
};
