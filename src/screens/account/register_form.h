#pragma once

#include "account_form.h"

#include <QCoroTask>

class RegisterForm : public AccountForm
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool termsAccepted MEMBER m_termsAccepted NOTIFY changed)
    Q_PROPERTY(QString birthDate MEMBER m_birthDate NOTIFY changed)            // "2000-01-31"; "" while none is chosen
    Q_PROPERTY(QString birthDateText READ birthDateText NOTIFY changed)
    Q_PROPERTY(bool canSubmit READ canSubmit NOTIFY changed)

public:
    QString birthDateText() const;
    bool canSubmit() const { return m_termsAccepted && !isBusy(); }
    Q_INVOKABLE void submit(const QString &name, const QString &email, const QString &password,
                            const QString &confirmation);

signals:
    void registered(const QString &email, const QString &zid, const QString &message);

private:
    QCoro::Task<> send(QString name, QString email, QString password);

    bool m_termsAccepted = false;
    QString m_birthDate;
};
