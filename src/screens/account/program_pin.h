#pragma once

#include "pin_entry.h"
#include "utils/timer.h"

// The PIN of the whole program: entered to unlock it, or set up, changed and removed.
class ProgramPin : public PinEntry
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ProgramPin::PinMode mode READ mode WRITE setMode NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)

public:
    enum PinMode { Unlock, Setup, Confirm, Change, Remove };
    Q_ENUM(PinMode)

    PinMode mode() const { return m_mode; }
    void setMode(PinMode mode);
    QString title() const;

signals:
    void done();

protected:
    void start() override;
    bool isHeldBack() override;
    QCoro::Task<> complete(QString pin) override;

private:
    QCoro::Task<> tryBiometrics();
    QCoro::Task<> check(QString pin);
    QCoro::Task<> save(QCoro::Task<> change);
    void countDown();

    PinMode m_mode = Unlock;
    QString m_firstPin;                     // until it has been repeated
    Timer m_countdown;
};
