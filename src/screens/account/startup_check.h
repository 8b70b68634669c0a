#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlEngine>

class AuthProvider;
class NetworkProxyProvider;

// Finds out at the program's start whether somebody is signed in: first from what is stored, and only when that signs
// nobody in, from the service.
class StartupCheck : public QObject
{
    Q_OBJECT
    QML_ELEMENT

public:
    using QObject::QObject;

    Q_INVOKABLE void begin();
    Q_INVOKABLE void end() { m_life.next(); }           // nothing more is asked
    QCoro::Task<> run(AuthProvider &auth, NetworkProxyProvider &network);

private:
    Turns m_life;
};
