#include "account_pin.h"

#include "providers/account/security_provider.h"
#include "texts/interface_text.h"

bool AccountPin::isHeldBack()
{
    if (security().isLockedOut())
        setError(fixedText<"waitSeconds">().arg(security().lockoutSecondsRemaining()));
    return security().isLockedOut();
}

QCoro::Task<> AccountPin::complete(QString pin)
{
    const Turn pad = m_life.current();
    const bool isRight = co_await security().verifyPinOf(AccountScope(m_slot), pin);
    if (!pad.isCurrent())
        co_return;
    if (isRight) {
        emit done();
        co_return;
    }
    emit refused();
    restart(security().isLockedOut() ? fixedText<"tooManyPinCodes">() : fixedText<"wrongPinCode">());
}
