/*
 * Loads the table for the current type and opens chats with its players. Each load and each
 * opening takes a new turn before its wait, and a result whose turn has passed is dropped. All
 * that QML sees of a load goes through show().
 */
#include "leaderboard.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "services/transport/failure_words.h"
#include "texts/interface_text.h"
#include "utils/background.h"

QVariantList Leaderboard::podium() const
{
    QVariantList places;
    for (const LeaderRow &place : m_table.podium)
        places << QVariant::fromValue(place);
    return places;
}

void Leaderboard::choose(const QString &type)
{
    // The same type again loads nothing.
    if (std::exchange(m_type, type) != type)
        load();
}

void Leaderboard::load()
{
    inBackground(fetch());
}

QCoro::Task<> Leaderboard::fetch()
{
    const Turn latest = m_fetches.next();
    m_isLoading = true;
    // Empties the old table and emits changed(), which also announces m_isLoading, so the flag is
    // set before it.
    show({});
    LeaderboardData data;
    // Stands if the answer comes but is empty. After a failure data is empty too, so the same
    // branch below shows whichever notice was set.
    QString notice = fixedText<"leadersNobody">();
    bool canRetry = false;
    try {
        data = co_await games().leaderboard.fetch(m_type);
    } catch (const LeaderboardUnavailable &) {
        notice = fixedText<"leadersNotReady">();
    } catch (const std::exception &error) {
        notice = fixedText<"leadersNotLoaded">().arg(failureWords(error));
        canRetry = true;
    }
    // The newer load has set m_isLoading for itself, so it isn't cleared here.
    if (!latest.isCurrent())
        co_return;
    m_isLoading = false;
    if (data.isEmpty())
        show({}, notice, canRetry);
    else
        show(LeaderTable::of(data, games().myUserId()));
}

void Leaderboard::show(const LeaderTable &table, const QString &notice, bool canRetry)
{
    m_table = table;
    m_notice = notice;
    m_canRetry = canRetry;
    emit changed();
    m_rows.show(table.rows);
}

void Leaderboard::openChat(qint64 userId)
{
    if (userId != games().myUserId())
        inBackground(findChat(userId));
}

QCoro::Task<> Leaderboard::findChat(qint64 userId)
{
    const Turn open = life(), latest = m_chatOpenings.next();
    ChatProvider &chats = providers().chat;
    ChatPtr chat = chats.list().getChatByUserId(userId);
    if (!chat)
        chat = co_await chats.list().createChat(userId);
    // Nothing opens if the page has gone or another player was picked during the wait.
    if (!chat || !open.isCurrent() || !latest.isCurrent())
        co_return;
    // Sent first, so that the pages can make way before the chat is asked for.
    emit chatOpens();
    emit chats.openChatRequested(*chat, 0);
}
