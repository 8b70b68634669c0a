/*
 * Runs the program's PIN pad through its modes. Unlock, Change and Remove verify the entered PIN
 * first; Change then goes on to Setup, and Setup to Confirm, where the repetition is compared
 * before saving. done ends a successful run, refused marks a wrong or differing PIN. A turn of
 * m_life is checked after waits, and one timer shows the lockout seconds.
 */
#include "program_pin.h"

#include "platform/secure_store.h"
#include "providers/account/security_provider.h"
#include "texts/interface_text.h"

using namespace std::chrono_literals;

void ProgramPin::setMode(PinMode mode)
{
    m_mode = mode;
    emit changed();
}

QString ProgramPin::title() const
{
    switch (m_mode) {
    case Unlock: return fixedText<"enterPinCode">();
    case Setup: return fixedText<"choosePinCode">();
    case Confirm: return fixedText<"repeatPinCode">();
    case Change:
    case Remove: break;
    }
    return fixedText<"enterCurrentPin">();
}

void ProgramPin::start()
{
    if (m_mode == Unlock)
        tryBiometrics();
}

QCoro::Task<> ProgramPin::tryBiometrics()
{
    // After a deliberate lock the biometric prompt could undo it at once, so the pad waits for
    // digits instead.
    if (security().wasJustManuallyLockedApp())
        co_return;
    const Turn pad = m_life.current();
    const bool isAccepted = co_await security().authenticateWithBiometrics();
    if (isAccepted && pad.isCurrent())
        security().unlock();
}

bool ProgramPin::isHeldBack()
{
    // Asked at a digit press; during a lockout this also starts the countdown, which a pad opened
    // in mid-lockout would otherwise lack.
    if (!security().isLockedOut())
        return false;
    countDown();
    return true;
}

QCoro::Task<> ProgramPin::complete(QString pin)
{
    if (m_mode == Setup) {
        m_firstPin = pin;
        restart();
        setMode(Confirm);
    } else if (m_mode != Confirm) {
        co_await check(pin);
    } else if (pin == m_firstPin) {
        auto change = security().setPin(pin);
        co_await save(std::move(change));
    } else {
        // After 1234 and then 1243 both entries are dropped and the choice starts over in Setup.
        emit refused();
        m_firstPin.clear();
        restart(fixedText<"pinCodesDiffer">());
        setMode(Setup);
    }
}

QCoro::Task<> ProgramPin::check(QString pin)
{
    const Turn pad = m_life.current();
    const bool isRight = co_await security().verifyPin(pin);
    if (!pad.isCurrent())
        co_return;
    if (!isRight) {
        emit refused();
        // Read after verifying, since this wrong PIN may be the one that starts the lockout.
        const bool isLockedOut = security().isLockedOut();
        if (isLockedOut)
            countDown();
        restart(isLockedOut ? fixedText<"tooManyPinCodes">() : fixedText<"wrongPinCode">());
    } else if (m_mode == Remove) {
        auto change = security().removePin();
        co_await save(std::move(change));
    } else if (m_mode == Change) {
        restart();
        setMode(Setup);
    } else {
        emit done();
    }
}

QCoro::Task<> ProgramPin::save(QCoro::Task<> change)
{
    const Turn pad = m_life.current();
    bool isSaved = true;
    try {
        co_await change;
    } catch (const SecureStoreError &) {
        isSaved = false;
    }
    if (!pad.isCurrent())
        co_return;
    if (isSaved)
        emit done();
    else
        restart(fixedText<"keyringUnavailable">());
}

void ProgramPin::countDown()
{
    // Digits pressed during a lockout come here again; restarting would push the next tick back
    // each time.
    if (m_countdown.isActive())
        return;
    m_countdown.startRepeating(1s, [this] {
        if (security().isLockedOut()) {
            setError(fixedText<"waitSeconds">().arg(security().lockoutSecondsRemaining()));
        } else {
            m_countdown.stop();
            setError({});
        }
    });
}
