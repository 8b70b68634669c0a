/*
 * Carries out what follows a request to the service: messages in a toast, and changes of the
 * signed-in user. It remembers the account at its construction, and its effects stop once that
 * account or the toast is gone. So make it before the first wait, not after.
 */
#include "errand.h"

#include "l10n/error_localizer.h"
#include "l10n/texts.h"
#include "providers/account/auth_provider.h"
#include "providers/account/optimistic_switch.h"
#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"
#include "services/transport/api_exception.h"
#include "widgets/toast/app_toast.h"

Errand::Errand(QQmlEngine *engine)
    : Errand(*engineObject<SessionProviders>(engine), *engineObject<AppToast>(engine), *engineObject<Texts>(engine))
{
}

Errand::Errand(SessionProviders &providers, AppToast &toast, const Texts &texts)
    : m_providers(&providers), m_texts(&texts), m_toast(&toast), m_account(providers.chat.session().generation.current())
{
}

bool Errand::counts() const
{
    return m_toast && m_account.isCurrent();
}

void Errand::say(const QString &text) const
{
    if (counts())
        m_toast->tell(text);
}

void Errand::complain(const QString &text) const
{
    if (counts() && !text.isEmpty())
        m_toast->tell(text, true);
}

void Errand::complainOf(const std::exception_ptr &failure) const
{
    // The reason is worked out only while the errand counts, because reasonOf() may read the
    // texts.
    if (counts())
        complain(reasonOf(failure));
}

void Errand::complainOfSetting(const std::exception_ptr &failure) const
{
    if (counts())
        complain(fixedText<"settingNotChanged">().arg(reasonOf(failure)));
}

void Errand::changeUser(const std::function<void(User &)> &change) const
{
    if (!counts() || !m_providers->auth.user())
        return;
    // The copy is taken now, after the wait, so a change to one field keeps whatever else has been
    // updated meanwhile.
    User user = *m_providers->auth.user();
    change(user);
    m_providers->auth.updateUser(user);
}

QString Errand::reasonOf(const std::exception_ptr &failure) const
{
    try {
        // The failure must not be null, as rethrowing a null pointer is undefined.
        std::rethrow_exception(failure);
    } catch (const ApiException &refusal) {
        return QString::fromUtf8(refusal.what());
    } catch (const std::exception &) {
        return translateApiError(failureText(failure), *m_texts);
    }
}

QCoro::Task<> Errand::flip(Errand errand, OptimisticSwitch &setting)
{
    try {
        // The errand is a copy in the coroutine, but the switch is a reference and has to outlive
        // the wait.
        co_await setting.flip(errand.m_account);
    } catch (const std::exception &) {
        errand.complainOfSetting(std::current_exception());
    }
}
