#pragma once

#include "account_form.h"

#include <QCoroTask>

// What the forms share that lead to a new password: they talk to the service themselves and show its refusals.
class RecoveryForm : public AccountForm
{
    Q_OBJECT
    QML_ANONYMOUS

public:
    QString error() const override { return m_error; }
    bool isBusy() const override { return m_isBusy; }

protected:
    using Refusals = QMap<int, Text>;                       // the texts for some of the service's answers

    // Waits for a call and shows why it failed. False also when the page is gone by then.
    QCoro::Task<bool> isAccepted(QCoro::Task<QString> call, Refusals refusals);
    void setError(const QString &error);

private:
    QString textOf(const std::exception_ptr &failure, const Refusals &refusals) const;

    bool m_isBusy = false;
    QString m_error;
};
