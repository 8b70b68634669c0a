#include "sign_in_form.h"

#include "providers/account/auth_provider.h"

void SignInForm::submit(const QString &login, const QString &password)
{
    if (isBusy())
        return;
    if (isRight({{"login", login.isEmpty() ? &Texts::get<"enterEmailOrZid"> : nullptr}, {"password", passwordError(password)}}))
        auth().login(login.trimmed(), password);
}
