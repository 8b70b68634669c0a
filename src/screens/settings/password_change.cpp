/*
 * Changes the password in two steps: sendCode() has a code sent to the user's login, and save()
 * checks the input and sends it with that code. Both do nothing while a request runs. Each request
 * takes a turn of the dialog, so an answer that comes after leave() no longer touches the dialog's
 * state.
 */
#include "password_change.h"

#include "errand.h"
#include "providers/account/auth_provider.h"
#include "providers/session_providers.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

// Counted in QString's UTF-16 units, so a character outside the basic plane counts as two.
static constexpr int shortestPassword = 6;

// Never the internal id: as a login it may be the ZID of somebody else.
static QString loginOf(const std::optional<User> &user)
{
    if (!user)
        return {};
    const QString email = user->email.trimmed();
    // An email of blanks only counts as none: with "  " and the zid " 77 " the login is "77".
    return email.isEmpty() ? user->zid.trimmed() : email;
}

void PasswordChange::sendCode()
{
    if (m_isBusy)
        return;
    const QString login = loginOf(engineObject<SessionProviders>(qmlEngine(this))->auth.user());
    if (login.isEmpty())
        show(false, fixedText<"passwordNoAccount">());
    else
        inBackground(askForCode(login));
}

QCoro::Task<> PasswordChange::askForCode(QString login)
{
    const Errand errand(qmlEngine(this));
    const Turn dialog = m_life.current();
    // Besides marking it busy, this clears the error of the last try.
    show(true);
    try {
        co_await errand.providers().auth.service().forgotPassword(login);
    } catch (const std::exception &) {
        if (dialog.isCurrent())
            show(false, errand.reasonOf(std::current_exception()));
        co_return;
    }
    if (!dialog.isCurrent())
        co_return;
    // The login must be set before show(), since isCodeSent reads it and is announced by the
    // changed signal sent there.
    m_login = login;
    show(false);
    emit codeSent();
}

void PasswordChange::save(const QString &code, const QString &password, const QString &repeated)
{
    if (m_isBusy)
        return;
    // Only the first failing check is shown. The code is trimmed, but the password is taken as
    // typed, blanks included.
    if (code.trimmed().isEmpty())
        show(false, fixedText<"passwordNoCode">());
    else if (password.size() < shortestPassword)
        show(false, fixedText<"passwordTooShort">());
    else if (repeated != password)
        show(false, fixedText<"passwordsDiffer">());
    else
        inBackground(reset(code.trimmed(), password));
}

// Whoever has closed the dialog meanwhile still needs to know which password holds.
QCoro::Task<> PasswordChange::reset(QString code, QString password)
{
    const Errand errand(qmlEngine(this));
    const Turn dialog = m_life.current();
    show(true);
    try {
        // The password goes twice because save() has already found the repeated one equal.
        co_await errand.providers().auth.service().resetPassword(code, m_login, password, password);
    } catch (const std::exception &) {
        if (dialog.isCurrent())
            show(false, errand.reasonOf(std::current_exception()));
        else
            errand.complainOf(std::current_exception());
        co_return;
    }
    if (dialog.isCurrent())
        emit saved();
    errand.say(fixedText<"passwordIsChanged">());
}

void PasswordChange::show(bool isBusy, const QString &error)
{
    m_isBusy = isBusy;
    m_error = error;
    emit changed();
}
