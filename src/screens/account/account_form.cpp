#include "account_form.h"

#include "l10n/error_localizer.h"
#include "providers/account/auth_provider.h"
#include "providers/session_providers.h"

void AccountForm::classBegin()
{
    m_auth = &engineObject<SessionProviders>(qmlEngine(this))->auth;
    m_texts = engineObject<Texts>(qmlEngine(this));
    connect(m_auth, &AuthProvider::changed, this, &AccountForm::changed);
    connect(m_texts, &Texts::changed, this, &AccountForm::changed);
}

QVariantMap AccountForm::fieldErrors() const
{
    QVariantMap errors;
    for (auto error = m_fieldErrors.begin(); error != m_fieldErrors.end(); ++error)
        errors.insert(error.key(), (m_texts->*error.value())());
    return errors;
}

QString AccountForm::error() const
{
    return translateApiError(m_auth->error(), *m_texts);
}

bool AccountForm::isBusy() const
{
    return m_auth->isLoading();
}

void AccountForm::clearError()
{
    m_auth->clearError();
}

bool AccountForm::isRight(const FieldErrors &errors)
{
    m_fieldErrors = errors;
    m_fieldErrors.removeIf([](const auto &entry) { return entry.value() == nullptr; });
    emit changed();
    if (!m_fieldErrors.isEmpty())
        emit fieldsRefused();
    return m_fieldErrors.isEmpty();
}

AccountForm::Text AccountForm::passwordError(const QString &password)
{
    if (password.isEmpty())
        return &Texts::get<"enterPassword">;
    return password.size() < 6 ? &Texts::get<"minSixCharacters"> : nullptr;
}
