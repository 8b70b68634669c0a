#pragma once

#include "account_form.h"

class SignInForm : public AccountForm
{
    Q_OBJECT
    QML_ELEMENT

public:
    Q_INVOKABLE void submit(const QString &login, const QString &password);
};
