#pragma once

#include "utils/countdown.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QtQml/qqmlregistration.h>

class ProfileProvider;
class SessionProviders;

// What proves that a phone is the user's: a call from it, a call to it, or a text message.
class PhoneProof : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString phone MEMBER m_phone NOTIFY phoneChanged REQUIRED)
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY changed)
    Q_PROPERTY(bool waitsForCall MEMBER m_waitsForCall NOTIFY changed)          // else for a code
    Q_PROPERTY(QString callNumber MEMBER m_callNumber NOTIFY changed)           // that the user is to call; "" when there is none
    Q_PROPERTY(int secondsToCall READ secondsToCall NOTIFY changed)             // 0: the time is over
    Q_PROPERTY(int secondsToRing READ secondsToRing NOTIFY changed)             // until the phone may be rung again
    Q_PROPERTY(bool isSms MEMBER m_isSms NOTIFY changed)                        // the code comes as a text message
    Q_PROPERTY(int secondsToSms READ secondsToSms NOTIFY changed)

public:
    PhoneProof();

    bool isBusy() const { return m_isBusy; }
    int secondsToCall() const { return m_call.remaining(); }
    int secondsToRing() const { return m_ring.remaining(); }
    int secondsToSms() const { return m_sms.remaining(); }

    Q_INVOKABLE void waitForCall();
    Q_INVOKABLE void ring();                        // the code is the end of the number that calls
    Q_INVOKABLE void sendSms();
    Q_INVOKABLE void confirm(const QString &code);  // of four digits; a shorter one does nothing

signals:
    void phoneChanged();
    void changed();
    void proved();

private:
    SessionProviders &providers() const;
    QCoro::Task<> requestCall();
    QCoro::Task<> lookForCall();
    QCoro::Task<> requestRing();
    QCoro::Task<> requestSms();
    QCoro::Task<> prove(QString code);
    QCoro::Task<> finish();
    void expire();
    void setBusy(bool isBusy);
    void showError();

    QString m_phone;
    bool m_isBusy = false;
    bool m_waitsForCall = true;
    QString m_callNumber;
    bool m_isSms = false;
    bool m_isDone = false;
    Countdown m_call;
    Countdown m_ring;
    Countdown m_sms;
    Timer m_polls;
    Turns m_life;
    Turns m_calls;                                  // that an earlier one is over says nothing
};
