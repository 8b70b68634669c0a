#include "story_surroundings.h"

#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"
#include "services/transport/failure_words.h"
#include "widgets/toast/app_toast.h"

StorySurroundings::StorySurroundings(SessionProviders &providers, AppToast &toast)
    : providers(providers), m_toast(toast), m_session(providers.chat.session().generation.current())
{
}

void StorySurroundings::tell(const QString &text) const
{
    if (isSameAccount())
        m_toast.tell(text);
}

void StorySurroundings::tellFailure(const QString &text) const
{
    if (isSameAccount())
        m_toast.tell(text, true);
}

void StorySurroundings::tellFailure(const QString &text, const std::exception &error) const
{
    tellFailure(text + QStringLiteral(": ") + failureWords(error));
}
