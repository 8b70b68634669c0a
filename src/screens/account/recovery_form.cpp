/*
 * Runs a request for the recovery forms: marks the form busy, awaits the call and turns a failure
 * into an error text.
 */
#include "recovery_form.h"

#include "l10n/error_localizer.h"
#include "services/account/auth_service.h"
#include "services/transport/refusal.h"

QCoro::Task<bool> RecoveryForm::isAccepted(QCoro::Task<QString> call, Refusals refusals)
{
    const Turn page = m_life.current();
    m_isBusy = true;
    setError({});
    std::exception_ptr failure;
    try {
        co_await call;
    } catch (...) {
        // Kept rather than handled here, so the turn is checked before any member is touched.
        failure = std::current_exception();
    }
    if (!page.isCurrent())
        co_return false;
    m_isBusy = false;
    setError(failure ? textOf(failure, refusals) : QString());
    co_return !failure;
}

QString RecoveryForm::textOf(const std::exception_ptr &failure, const Refusals &refusals) const
{
    // A 404 listed in refusals gets its own text; an unlisted status, or none (0), finds null and
    // falls back to the general translation.
    const Text text = refusals.value(refusalStatus(failure).value_or(0));
    return text ? (texts().*text)() : translateApiError(failureText(failure), texts());
}

void RecoveryForm::setError(const QString &error)
{
    m_error = error;
    emit changed();
}
