#pragma once

#include "recovery_form.h"
#include "utils/countdown.h"

// Takes the code that was mailed. The service checks it only together with the new password; here it can only be
// too late.
class ResetCodeForm : public RecoveryForm
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString login MEMBER m_login NOTIFY changed)
    Q_PROPERTY(QString expiryText READ expiryText NOTIFY changed)
    Q_PROPERTY(bool isUrgent READ isUrgent NOTIFY changed)                  // the code expires soon, or has
    Q_PROPERTY(int secondsToResend READ secondsToResend NOTIFY changed)     // 0: another code can be asked for

public:
    static constexpr int codeLength = 6;

    ResetCodeForm();

    QString expiryText() const;
    bool isUrgent() const { return m_expiry.remaining() < 60; }
    int secondsToResend() const { return m_pause.remaining(); }

    Q_INVOKABLE void submit(const QString &code);
    Q_INVOKABLE void resend();

signals:
    void codeAccepted(const QString &code);
    void codeSentAgain();

private:
    QCoro::Task<> requestCode();

    QString m_login;
    Countdown m_expiry;
    Countdown m_pause;                      // before another code can be asked for
};
