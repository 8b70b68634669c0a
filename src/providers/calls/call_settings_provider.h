#pragma once

#include "services/account/account_part.h"
#include "services/calls/call_settings_service.h"
#include "utils/turns.h"
#include "utils/turnstile.h"

#include <QObject>

// What calls the signed-in user allows. The service keeps it, and refuses the calls itself.
class CallSettingsProvider : public QObject, public AccountPart
{
    Q_OBJECT

public:
    explicit CallSettingsProvider(ApiService &api) : m_service(api) {}

    CallSettings settings() const;

    QCoro::Task<> loadSettings();                           // a failure leaves what was known
    QCoro::Task<> refreshSettings() { return loadSettings(); }
    // Shows at once. Answers false when the service didn't take it: what was known before is back then.
    QCoro::Task<bool> toggleIncomingCalls(bool disabled);
    std::exception_ptr refusal() const { return m_refusal; }        // why, the last time

    void forgetAccount() override;

signals:
    void changed();

private:
    CallSettingsService m_service;
    CallSettings m_known;                                   // as the service said last
    std::optional<bool> m_wish;                             // the last one that is on its way
    std::exception_ptr m_refusal;
    Turnstile m_writes{1};
    Turns m_wishes;
    Turns m_reads;
    Turns m_account;
};
