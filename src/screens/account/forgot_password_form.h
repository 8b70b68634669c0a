#pragma once

#include "recovery_form.h"

// Asks the service to mail a code to somebody who has forgotten the password.
class ForgotPasswordForm : public RecoveryForm
{
    Q_OBJECT
    QML_ELEMENT

public:
    Q_INVOKABLE void submit(const QString &login);

signals:
    void codeSent(const QString &login);

private:
    QCoro::Task<> requestCode(QString login);
};
