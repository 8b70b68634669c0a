#include "register_form.h"

#include "providers/account/auth_provider.h"

#include <QDate>

namespace {

QString (Texts::*nameError(const QString &name))() const
{
    if (name.isEmpty())
        return &Texts::get<"enterName">;
    return name.size() < 2 ? &Texts::get<"minTwoCharacters"> : nullptr;
}

QString (Texts::*emailError(const QString &email))() const
{
    if (email.isEmpty())
        return &Texts::get<"enterEmail">;
    return email.contains(u'@') ? nullptr : &Texts::get<"invalidEmail">;
}

} // namespace

QString RegisterForm::birthDateText() const
{
    return QDate::fromString(m_birthDate, Qt::ISODate).toString(QStringLiteral("dd.MM.yyyy"));
}

void RegisterForm::submit(const QString &name, const QString &email, const QString &password,
                          const QString &confirmation)
{
    if (!canSubmit())
        return;
    if (isRight({{"name", nameError(name)},
                 {"email", emailError(email)},
                 {"password", passwordError(password)},
                 {"confirmation", confirmation == password ? nullptr : &Texts::get<"passwordsDoNotMatch">}}))
        send(name.trimmed(), email.trimmed(), password);
}

QCoro::Task<> RegisterForm::send(QString name, QString email, QString password)
{
    const Turn screen = m_life.current();
    const auto registration = co_await auth().registerAccount(name, email, password, m_birthDate);
    if (registration && screen.isCurrent())
        emit registered(email, registration->zid, registration->message);
}
