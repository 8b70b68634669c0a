#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// A new password for the signed-in user, with a code from their mail in place of the old one.
class PasswordChange : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isCodeSent READ isCodeSent NOTIFY changed)
    Q_PROPERTY(bool isBusy MEMBER m_isBusy NOTIFY changed)
    Q_PROPERTY(QString error MEMBER m_error NOTIFY changed)

public:
    bool isCodeSent() const { return !m_login.isEmpty(); }

    Q_INVOKABLE void sendCode();
    Q_INVOKABLE void save(const QString &code, const QString &password, const QString &repeated);
    Q_INVOKABLE void leave() { m_life.next(); }             // the dialog is closed

signals:
    void changed();
    void codeSent();
    void saved();

private:
    QCoro::Task<> askForCode(QString login);
    QCoro::Task<> reset(QString code, QString password);
    void show(bool isBusy, const QString &error = {});

    QString m_login;                        // to which the code went
    bool m_isBusy = false;
    QString m_error;
    Turns m_life;
};
