#include "chat_pin_change.h"

#include "platform/secure_store.h"
#include "providers/account/security_provider.h"
#include "texts/interface_text.h"
#include "utils/debug_log_service.h"

void ChatPinChange::start()
{
    m_hasPin = security().isChatPinEnabled(m_chatId);
    emit changed();
}

QString ChatPinChange::title() const
{
    if (m_hasPin)
        return fixedText<"enterPinOfChat">();
    return isConfirming() ? fixedText<"repeatChatPin">() : fixedText<"chooseChatPin">();
}

QString ChatPinChange::subtitle() const
{
    if (m_hasPin)
        return fixedText<"toRemoveChatPin">();
    if (isConfirming())
        return fixedText<"toConfirmChatPin">();
    return m_isForGroup ? fixedText<"groupPinPurpose">() : fixedText<"chatPinPurpose">();
}

QCoro::Task<> ChatPinChange::complete(QString pin)
{
    const Turn pad = m_life.current();
    try {
        if (m_hasPin) {
            co_await remove(pin);
        } else if (!isConfirming()) {
            m_firstEntry = pin;
            restart();
        } else if (pin == m_firstEntry) {
            co_await set(pin);
        } else {
            refuse(fixedText<"pinCodesDiffer">());
        }
    } catch (const SecureStoreError &error) {
        DebugLogService::error(QStringLiteral("Chat PIN not changed: ") + error.what());
        if (pad.isCurrent())
            refuse(fixedText<"keyringUnavailable">());
    }
}

QCoro::Task<> ChatPinChange::set(QString pin)
{
    const Turn pad = m_life.current();
    co_await security().setChatPin(m_chatId, pin);
    if (!pad.isCurrent())
        co_return;
    m_isOver = true;
    m_asksForBiometrics = !m_isForGroup && security().biometricsAvailable();
    emit changed();
    if (!m_asksForBiometrics)
        emit done();
}

QCoro::Task<> ChatPinChange::remove(QString pin)
{
    const Turn pad = m_life.current();
    const bool isRight = co_await security().verifyChatPin(m_chatId, pin);
    if (!pad.isCurrent())
        co_return;
    if (!isRight) {
        refuse(fixedText<"wrongChatPin">());
        co_return;
    }
    co_await security().removeChatPin(m_chatId);
    if (!pad.isCurrent())
        co_return;
    m_isOver = true;
    emit done();
}

void ChatPinChange::refuse(const QString &reason)
{
    m_firstEntry.clear();
    emit refused();
    restart(reason);
}

void ChatPinChange::saveBiometrics(bool isEnabled)
{
    security().setChatBiometrics(m_chatId, isEnabled);
    emit done();
}
