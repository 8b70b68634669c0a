/*
 * Keeps the offer, the search text and the chosen chats together and feeds two lists from them,
 * the full one and the quick one. classBegin has to run before offer(), which needs the providers
 * set there. New offers, searches, texts and nicknames go through refresh(), which computes the
 * rows anew.
 */
#include "recipient_choice.h"

#include "l10n/texts.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "services/chat/recent_recipients_service.h"
#include "widgets/engine/engine_object.h"

void RecipientChoice::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    connect(engineObject<Texts>(qmlEngine(this)), &Texts::changed, this, &RecipientChoice::refresh);
    connect(&m_providers->nicknames, &NicknameProvider::changed, this, &RecipientChoice::refresh);
}

void RecipientChoice::offer(const RecipientOffer &offer)
{
    m_offer = offer;
    m_offer.chats.removeIf([](const ChatPtr &chat) { return chat->isChannel() || chat->isBroadcast; });
    const AccountScope account = offer.account.value_or(m_providers->accounts.scope());
    m_offer.recentIds = RecentRecipientsService(AccountPrefs(m_providers->preferences, account)).get();
    // The nicknames at hand are the active account's; for another account the offer keeps the
    // function it came with.
    if (account == m_providers->accounts.scope())
        m_offer.nickname = [this](qint64 userId) { return m_providers->nicknames.nickname(userId); };
    refresh();
}

void RecipientChoice::setQuery(const QString &text)
{
    // Trimmed before the comparison, so a space typed at the end starts no new search.
    const QString query = text.trimmed();
    if (std::exchange(m_query, query) == query)
        return;
    refresh();
    emit queryChanged();
}

void RecipientChoice::toggle(qint64 chatId)
{
    // removeOne tells whether the chat was chosen. If not, it goes to the end, which keeps the
    // order of choice.
    if (!m_chosen.removeOne(chatId))
        m_chosen.append(chatId);
    m_all.choose(m_chosen);
    m_quick.choose(m_chosen);
    emit chosenChanged();
}

void RecipientChoice::clear()
{
    m_chosen.clear();
    refresh();
    emit chosenChanged();
}

void RecipientChoice::refresh()
{
    const RecipientRows rows = recipientRows(m_offer, m_query, *engineObject<Texts>(qmlEngine(this)));
    m_all.show(rows.all, m_chosen);
    m_quick.show(rows.quick, m_chosen);
}
