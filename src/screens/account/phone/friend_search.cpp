/*
 * Runs a device contact sync in the background and reports the outcome as a toast. start() ignores
 * further requests while a sync is running. run() holds the busy flag, and a turn of m_life tells
 * it after the wait whether it may go on.
 */
#include "friend_search.h"

#include "l10n/texts.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/session_providers.h"
#include "services/chat/contact_service.h"
#include "utils/background.h"
#include "widgets/toast/app_toast.h"

void FriendSearch::start()
{
    if (!m_isBusy)
        inBackground(run());
}

QCoro::Task<> FriendSearch::run()
{
    const Turn life = m_life.current();
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    const Texts &texts = *engineObject<Texts>(qmlEngine(this));
    AppToast &toast = *engineObject<AppToast>(qmlEngine(this));
    m_isBusy = true;
    emit changed();
    qInfo("[PhoneBind] Starting contact sync...");
    // Stays -1 when the sync throws, which tells a failure (-1) from a sync without matches (0).
    qsizetype found = -1;
    try {
        const QList<QJsonObject> people = co_await providers.engine.contactService.syncDeviceContacts();
        found = people.size();
        qInfo("[PhoneBind] Sync done, matched: %lld", static_cast<long long>(found));
    } catch (const std::exception &error) {
        qWarning("[PhoneBind] Sync error: %s", error.what());
    }
    // No member may be touched before this check, as the object can be gone after the wait.
    if (!life.isCurrent())
        co_return;
    if (found > 0)
        inBackground(providers.contacts.loadContacts());
    m_isBusy = false;
    emit changed();
    emit finished();
    if (found < 0)
        toast.show(texts.get<"couldNotSyncContacts">(), {.isError = true});
    else
        toast.show(found > 0 ? texts.get<"foundFriends">().arg(found) : texts.get<"contactsSynced">());
}
