#include "reset_code_form.h"

#include "providers/account/auth_provider.h"

namespace {
constexpr int codeLife = 15 * 60;
constexpr int resendPause = 60;
}

ResetCodeForm::ResetCodeForm() : m_expiry([this] { emit changed(); }), m_pause([this] { emit changed(); })
{
    m_expiry.start(codeLife);
    m_pause.start(resendPause);
}

QString ResetCodeForm::expiryText() const
{
    const int seconds = m_expiry.remaining();
    if (seconds == 0)
        return texts().get<"invalidOrExpiredCode">();
    return texts().get<"codeExpiresIn">().arg(QStringLiteral("%1:%2").arg(seconds / 60, 2, 10, QChar(u'0')).arg(seconds % 60, 2, 10, QChar(u'0')));
}

void ResetCodeForm::submit(const QString &code)
{
    if (code.size() != codeLength)
        return;
    const bool isExpired = m_expiry.remaining() == 0;
    setError(isExpired ? texts().get<"invalidOrExpiredCode">() : QString());
    if (!isExpired)
        emit codeAccepted(code);
}

void ResetCodeForm::resend()
{
    if (m_pause.remaining() == 0 && !isBusy())
        requestCode();
}

QCoro::Task<> ResetCodeForm::requestCode()
{
    const Refusals refusals{{429, &Texts::get<"tooManyRequests">}};
    auto call = auth().service().forgotPassword(m_login);
    const bool isSent = co_await isAccepted(std::move(call), refusals);
    if (!isSent)
        co_return;
    m_expiry.start(codeLife);
    m_pause.start(resendPause);
    emit changed();
    emit codeSentAgain();
}
