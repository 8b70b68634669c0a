/*
 * Sets or removes the nickname of one user through the session's NicknameProvider. Saving and
 * removing both hand a provider task to run(), which raises the saving flag, waits, lowers it and
 * then emits saved(), or shows a toast if a failed save has to be told. While the flag is up,
 * further calls are ignored, so two changes never overlap.
 */
#include "contact_name.h"

#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "texts/interface_text.h"
#include "widgets/toast/app_toast.h"

NicknameProvider &ContactName::nicknames() const
{
    return engineObject<SessionProviders>(qmlEngine(this))->nicknames;
}

QString ContactName::nickname() const
{
    return m_userId == 0 ? QString() : nicknames().nickname(m_userId);
}

void ContactName::save(const QString &name)
{
    const QString wanted = name.trimmed();
    if (m_isSaving)
        return;
    // With the own name "Ann", both " Ann " and an empty text remove the nickname instead of
    // storing one.
    const bool isOwn = wanted.isEmpty() || wanted == m_ownName;
    run(isOwn ? nicknames().removeNickname(m_userId) : nicknames().setNickname(m_userId, wanted), true);
}

void ContactName::remove()
{
    if (!m_isSaving)
        run(nicknames().removeNickname(m_userId), false);
}

QCoro::Task<> ContactName::run(QCoro::Task<> change, bool tellsFailure)
{
    const Turn life = m_life.current();
    setSaving(true);
    bool isSaved = true;
    try {
        co_await change;
    } catch (const std::exception &error) {
        isSaved = false;
        qWarning("The name can't be changed: %s", error.what());
    }
    // No member is touched after the wait unless the turn taken before it is still current.
    if (!life.isCurrent())
        co_return;
    setSaving(false);
    if (isSaved)
        emit saved();
    else if (tellsFailure)
        engineObject<AppToast>(qmlEngine(this))->show(fixedText<"plainError">(), {.isError = true});
}

void ContactName::setSaving(bool isSaving)
{
    m_isSaving = isSaving;
    emit savingChanged();
}
