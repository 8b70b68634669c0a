/*
 * Proves a phone number in one of two ways: the user calls a given number, which is polled for, or
 * types a code that came by a ringing call or text message. A confirmed proof first updates the
 * user's phone, then finish() stops the call watch, refreshes the account and emits proved. m_life
 * guards the object across waits, m_calls tells one awaited call from the next, and m_isDone lets
 * a single proof finish.
 */
#include "phone_proof.h"

#include "l10n/texts.h"
#include "providers/account/auth_provider.h"
#include "providers/account/profile_provider.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "utils/background.h"
#include "utils/json.h"
#include "widgets/toast/app_toast.h"

using namespace std::chrono_literals;

namespace {
constexpr int callTime = 300, cooldown = 60;           // in seconds
}

PhoneProof::PhoneProof()
    : m_call([this] {
          // At zero the wait is over: expire() ends the polling before listeners read the new
          // state.
          if (m_call.remaining() == 0)
              expire();
          emit changed();
      }),
      m_ring([this] { emit changed(); }), m_sms([this] { emit changed(); })
{
    // Standing at the full 300 seconds, the countdown does not read as run out before a call has
    // been requested.
    m_call.stop(callTime);
}

SessionProviders &PhoneProof::providers() const
{
    return *engineObject<SessionProviders>(qmlEngine(this));
}

void PhoneProof::setBusy(bool isBusy)
{
    m_isBusy = isBusy;
    emit changed();
}

void PhoneProof::showError()
{
    if (const QString error = providers().profile.error(); !error.isEmpty())
        engineObject<AppToast>(qmlEngine(this))->show(error, {.isError = true});
}

// A call from the phone

void PhoneProof::waitForCall() { inBackground(requestCall()); }

QCoro::Task<> PhoneProof::requestCall()
{
    const Turn life = m_life.current();
    m_polls.stop();
    // A poll still out for the earlier call now holds an old turn, so its timeout cannot end the
    // new wait.
    m_calls.next();
    m_call.stop(m_call.remaining());
    m_waitsForCall = true;
    setBusy(true);
    const QString number = co_await providers().profile.requestWaitCall(m_phone);
    if (!life.isCurrent())
        co_return;
    m_callNumber = number;
    // An empty number means the request failed: neither countdown nor polling starts.
    if (number.isEmpty()) {
        setBusy(false);
        showError();
        co_return;
    }
    m_call.start(callTime);
    // One poll per 3 seconds in a 300 second wait makes about 100 at most.
    m_polls.startRepeating(3s, [this] { inBackground(lookForCall()); });
    setBusy(false);
}

void PhoneProof::expire()
{
    m_polls.stop();
    m_calls.next();
    m_call.stop(0);
}

QCoro::Task<> PhoneProof::lookForCall()
{
    const Turn life = m_life.current(), call = m_calls.current();
    const Errand errand(qmlEngine(this));
    const QJsonObject answer = co_await providers().profile.checkWaitCall();
    const QString status = json::text(answer["status"]);
    const bool isVerified = status == QLatin1String("verified");    // however late it is
    if (const auto user = isVerified ? json::readable<User>(answer["user"]) : std::nullopt)
        errand.changeUser([&](User &me) { me.phone = user->phone; });
    // m_isDone may have been set by a typed code while this poll was out; finishing again would
    // emit proved twice.
    if (!life.isCurrent() || m_isDone)
        co_return;
    if (isVerified) {
        co_await finish();
    } else if (status == QLatin1String("timeout") && call.isCurrent()) {
        expire();
        emit changed();
    }
}

// A code

void PhoneProof::ring() { inBackground(requestRing()); }

QCoro::Task<> PhoneProof::requestRing()
{
    const Turn life = m_life.current();
    m_waitsForCall = false;
    setBusy(true);
    const bool isRung = co_await providers().profile.requestPhoneVerify(m_phone);
    if (!life.isCurrent())
        co_return;
    if (isRung)
        m_ring.start(cooldown);
    setBusy(false);
    if (!isRung)
        showError();
}

void PhoneProof::sendSms() { inBackground(requestSms()); }

QCoro::Task<> PhoneProof::requestSms()
{
    const Turn life = m_life.current();
    setBusy(true);
    const bool isSent = co_await providers().profile.requestPhoneSms(m_phone);
    if (!life.isCurrent())
        co_return;
    m_isSms = isSent;
    if (isSent)
        m_sms.start(cooldown);
    setBusy(false);
    if (isSent)
        engineObject<AppToast>(qmlEngine(this))->show(engineObject<Texts>(qmlEngine(this))->get<"smsSent">());
    else
        showError();
}

void PhoneProof::confirm(const QString &code)
{
    if (code.trimmed().size() == 4 && !m_isBusy)
        inBackground(prove(code.trimmed()));
}

QCoro::Task<> PhoneProof::prove(QString code)
{
    const Turn life = m_life.current();
    const Errand errand(qmlEngine(this));
    setBusy(true);
    const std::optional<User> user = co_await providers().profile.confirmPhone(m_phone, code);
    if (user)
        errand.changeUser([&](User &me) { me.phone = user->phone; });       // also when the dialog has been left
    if (!life.isCurrent() || m_isDone)
        co_return;
    setBusy(false);
    if (user)
        co_await finish();
    else
        showError();
}

// Once, whichever proof came first.
QCoro::Task<> PhoneProof::finish()
{
    const Turn life = m_life.current();
    m_isDone = true;
    m_polls.stop();
    // Stopping at the remaining seconds freezes the display and keeps the countdown from reaching
    // expire().
    m_call.stop(m_call.remaining());
    co_await providers().auth.refreshUser();
    // Emitted after the refresh has ended, so listeners do not run ahead of it.
    if (life.isCurrent())
        emit proved();
}
