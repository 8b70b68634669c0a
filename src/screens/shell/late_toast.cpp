/*
 * Shows a message only while the toast object lives and the session generation noted by the
 * constructor is still current; otherwise drops it silently.
 */
#include "late_toast.h"

#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"

LateToast::LateToast(QQmlEngine *engine)
    : m_toast(engineObject<AppToast>(engine)), m_session(engineObject<SessionProviders>(engine)->chat.session().generation.current())
{
}

void LateToast::show(const QString &text) const
{
    if (isWanted())
        m_toast->show(text);
}

void LateToast::fail(const QString &text) const
{
    if (isWanted())
        m_toast->show(text, {.isError = true});
}
