/*
 * Takes the user through changing a phone number: request the change, prove the current number by
 * code, ask for a new one, prove that too. A step awaits the profile provider, then opens the next
 * dialog or shows the provider's error. The steps share m_steps: a new step, or the page going
 * away, takes the next turn, so answers to earlier steps open nothing.
 */
#include "phone_flow.h"

#include "l10n/texts.h"
#include "providers/account/auth_provider.h"
#include "providers/account/profile_provider.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "utils/background.h"
#include "utils/phone_number.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

PhoneFlow::PhoneFlow(QQmlEngine &engine, SessionProviders &providers) : QObject(&engine), m_engine(engine), m_providers(providers) {}

QString PhoneFlow::masked(const QString &text) { return phone_number::masked(text); }
QString PhoneFlow::shown(const QString &phone) { return phone_number::shown(phone); }

QString PhoneFlow::numberIn(const QString &text)
{
    const QString digits = phone_number::digits(text);
    // "79123456789" has 11 digits and gains a plus; with 10 or 12 the answer is empty.
    return digits.size() == 11 ? u'+' + digits : QString();
}

void PhoneFlow::startChange(const QString &phone, QObject *page)
{
    // The same page may start the change repeatedly; a unique connection keeps leave() from being
    // connected twice.
    connect(page, &QObject::destroyed, this, &PhoneFlow::leave, Qt::UniqueConnection);
    inBackground(requestChange(phone));
}

void PhoneFlow::confirmCurrent(const QString &code) { inBackground(proveCurrent(code)); }
void PhoneFlow::askForNew(const QString &phone) { inBackground(requestNew(phone)); }
void PhoneFlow::confirmNew(const QString &phone, const QString &code) { inBackground(proveNew(phone, code)); }

void PhoneFlow::showError()
{
    if (const QString error = m_providers.profile.error(); !error.isEmpty())
        engineObject<AppToast>(&m_engine)->show(error, {.isError = true});
}

QCoro::Task<> PhoneFlow::requestChange(QString phone)
{
    // Taking the next turn here outdates whichever step was waiting before.
    const Turn step = m_steps.next();
    const bool isAsked = co_await m_providers.profile.requestPhoneChange();
    if (!step.isCurrent())
        co_return;
    if (isAsked)
        engineObject<Navigator>(&m_engine)->showPopup(QStringLiteral("PhoneCodeDialog"), {{"phone", phone}, {"isCurrent", true}});
    else
        showError();
}

QCoro::Task<> PhoneFlow::proveCurrent(QString code)
{
    const Turn step = m_steps.next();
    // Bound before the wait, since the refresh below runs ahead of the turn check and should not
    // read members of this.
    AuthProvider &auth = m_providers.auth;
    const bool isProved = co_await m_providers.profile.confirmPhoneChange(code);
    // Done even for an outdated step: the service has accepted the code whether or not a dialog
    // follows.
    if (isProved)
        inBackground(auth.refreshUser());           // the account has no number until the new one is proved
    if (!step.isCurrent())
        co_return;
    if (isProved)
        engineObject<Navigator>(&m_engine)->showPopup(QStringLiteral("PhoneNumberDialog"), {{"isChange", true}});
    else
        showError();
}

QCoro::Task<> PhoneFlow::requestNew(QString phone)
{
    const Turn step = m_steps.next();
    const bool isAsked = co_await m_providers.profile.requestPhoneVerify(phone);
    if (!step.isCurrent())
        co_return;
    if (isAsked)
        engineObject<Navigator>(&m_engine)->showPopup(QStringLiteral("PhoneCodeDialog"), {{"phone", phone}});
    else
        showError();
}

QCoro::Task<> PhoneFlow::proveNew(QString phone, QString code)
{
    const Turn step = m_steps.next();
    // Made before the wait, because the user record is changed ahead of the turn check, without
    // going through members of this.
    const Errand errand(&m_engine);
    const std::optional<User> user = co_await m_providers.profile.confirmPhone(phone, code);
    if (user)
        errand.changeUser([&](User &me) { me.phone = user->phone; });       // whatever has been begun since then
    if (!step.isCurrent())
        co_return;
    if (user)
        engineObject<Navigator>(&m_engine)->showPopup(QStringLiteral("PhoneBoundDialog"), {{"phone", phone}});
    else
        showError();
}
