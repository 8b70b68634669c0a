/*
 * Checks a new password and its repetition, then sends both with the login and mailed code, and
 * emits saved when the service accepts them.
 */
#include "new_password_form.h"

#include "providers/account/auth_provider.h"

namespace {

QString (Texts::*newPasswordError(const QString &password))() const
{
    if (password.isEmpty())
        return &Texts::get<"enterPassword">;
    // Null stands for no error: seven characters still get the message, eight pass. The size
    // counts UTF-16 units.
    return password.size() < 8 ? &Texts::get<"minEightCharacters"> : nullptr;
}

} // namespace

void NewPasswordForm::submit(const QString &password, const QString &confirmation)
{
    if (!isBusy() && isRight({{"password", newPasswordError(password)},
                              {"confirmation", confirmation == password ? nullptr : &Texts::get<"passwordsDoNotMatch">}}))
        save(password, confirmation);
}

QCoro::Task<> NewPasswordForm::save(QString password, QString confirmation)
{
    const Refusals refusals{{422, &Texts::get<"invalidOrExpiredCode">}, {429, &Texts::get<"tooManyRequests">}};
    auto call = auth().service().resetPassword(m_code, m_login, password, confirmation);
    const bool isSaved = co_await isAccepted(std::move(call), refusals);
    if (isSaved)
        emit saved();
}
