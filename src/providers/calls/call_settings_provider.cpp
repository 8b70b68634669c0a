#include "call_settings_provider.h"

CallSettings CallSettingsProvider::settings() const
{
    CallSettings shown = m_known;
    shown.incomingCallsDisabled = m_wish.value_or(shown.incomingCallsDisabled);
    return shown;
}

QCoro::Task<> CallSettingsProvider::loadSettings()
{
    const Turn read = m_reads.current();
    try {
        const CallSettings told = co_await m_service.getSettings();
        if (!read.isCurrent())                              // changed meanwhile, or another account
            co_return;
        m_known = told;
        emit changed();
    } catch (const std::exception &error) {
        qInfo("CallSettingsProvider.loadSettings error: %s", error.what());
    }
}

QCoro::Task<bool> CallSettingsProvider::toggleIncomingCalls(bool disabled)
{
    const Turn account = m_account.current();
    const Turn wish = m_wishes.next();
    m_wish = disabled;
    emit changed();

    const Turnstile::Pass pass = co_await m_writes.enter();         // the service hears the wishes in their order
    if (!account.isCurrent())
        co_return false;
    std::optional<CallSettings> told;
    std::exception_ptr refusal;
    try {
        told = co_await m_service.updateSettings(disabled);
    } catch (const std::exception &error) {
        qInfo("CallSettingsProvider.toggleIncomingCalls error: %s", error.what());
        refusal = std::current_exception();
    }
    if (!account.isCurrent())
        co_return false;
    m_refusal = refusal;
    if (told) {
        m_reads.next();
        m_known = *told;
    }
    if (wish.isCurrent())
        m_wish.reset();
    emit changed();
    co_return told.has_value();
}

void CallSettingsProvider::forgetAccount()
{
    m_account.next();
    m_reads.next();
    m_known = {};
    m_wish.reset();
    emit changed();
}
