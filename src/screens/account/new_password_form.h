#pragma once

#include "recovery_form.h"

// Sets a new password with the code that was mailed.
class NewPasswordForm : public RecoveryForm
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString login MEMBER m_login NOTIFY changed)
    Q_PROPERTY(QString code MEMBER m_code NOTIFY changed)

public:
    Q_INVOKABLE void submit(const QString &password, const QString &confirmation);

signals:
    void saved();

private:
    QCoro::Task<> save(QString password, QString confirmation);

    QString m_login;
    QString m_code;
};
