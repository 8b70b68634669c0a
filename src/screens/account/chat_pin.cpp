#include "chat_pin.h"

#include "providers/account/security_provider.h"
#include "texts/interface_text.h"

void ChatPin::start()
{
    if (security().wasJustManuallyLocked(m_chatId))
        return;
    if (security().isChatBiometricsEnabled(m_chatId))
        security().unlockChatWithPerChatBiometrics(m_chatId);
    else
        security().unlockChatWithBiometrics(m_chatId);
}

bool ChatPin::isHeldBack()
{
    return security().isLockedOut();
}

QCoro::Task<> ChatPin::complete(QString pin)
{
    const Turn pad = m_life.current();
    const bool isRight = co_await security().verifyChatPin(m_chatId, pin);
    if (isRight || !pad.isCurrent())
        co_return;
    emit refused();
    restart(security().isLockedOut() ? fixedText<"waitSeconds">().arg(30) : fixedText<"wrongChatPin">());
}
