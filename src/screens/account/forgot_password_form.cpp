/*
 * Trims the typed login, refuses a blank one, and otherwise asks the service for a reset code,
 * emitting codeSent with the trimmed login once the service accepts.
 */
#include "forgot_password_form.h"

#include "providers/account/auth_provider.h"

void ForgotPasswordForm::submit(const QString &login)
{
    const QString name = login.trimmed();
    if (!isBusy() && isRight({{"login", name.isEmpty() ? &Texts::get<"enterEmailOrZid"> : nullptr}}))
        requestCode(name);
}

QCoro::Task<> ForgotPasswordForm::requestCode(QString login)
{
    const Refusals refusals{{404, &Texts::get<"userNotFoundCheckLogin">}, {429, &Texts::get<"tooManyRequests">}};
    auto call = auth().service().forgotPassword(login);
    // False also when the form's turn has passed meanwhile.
    const bool isSent = co_await isAccepted(std::move(call), refusals);
    if (isSent)
        emit codeSent(login);
}
