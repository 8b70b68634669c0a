#include "chat_search.h"

#include "providers/chat/chat_engine.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/session_providers.h"
#include "repositories/messages_repository.h"
#include "screens/chat/bubble/conversation_messages.h"
#include "screens/chat/list/conversation_list.h"
#include "services/sync/v2_stack.h"
#include "services/transport/api_service.h"
#include "utils/background.h"

namespace {

QList<qint64> hitsAmong(const MessageList &messages, const QString &query)
{
    QList<qint64> hits;
    for (auto message = messages.rbegin(); message != messages.rend(); ++message) {
        if ((*message)->text.contains(query, Qt::CaseInsensitive))
            hits.append((*message)->id);
    }
    return hits;
}

} // namespace

ChatSearch::ChatSearch(SessionProviders &providers, ConversationList &list, ConversationMessages &messages, qint64 chatId)
    : m_providers(providers), m_list(list), m_messages(messages), m_chatId(chatId)
{
    connect(&providers.api, &ApiService::answering, this, &ChatSearch::goOn);
}

void ChatSearch::open()
{
    if (!std::exchange(m_isOpen, true)) {
        clear();
        emit openChanged();
        inBackground(loadHistory());
    }
    emit focusWanted();
}

void ChatSearch::close()
{
    if (!std::exchange(m_isOpen, false))
        return;
    m_openings.next();
    m_isLoading = m_isUnfinished = false;
    clear();
    shrinkWindow();
    emit openChanged();
}

void ChatSearch::shrinkWindow()
{
    constexpr qreal near = 200;                             // the newest messages are in view
    if (!m_list.followsDatabase() && m_list.view() && m_list.view()->offset() < near)
        m_providers.chat.messages().resetWindow(m_chatId);
}

void ChatSearch::clear()
{
    m_text.clear();
    m_query.clear();
    m_hits.clear();
    m_index = -1;
    mark();
}

void ChatSearch::setText(const QString &text)
{
    if (text == m_text)
        return;
    m_text = text;
    const QString query = text.trimmed();
    if (query == m_query) {
        emit changed();
        return;
    }
    m_query = query;
    find();
}

void ChatSearch::find()
{
    if (m_query.isEmpty()) {
        m_hits.clear();
        m_index = -1;
    } else {
        m_startsAnew = true;
        look();
    }
    mark();
}

// Looking through a long chat takes longer than pressing a key: only the newest question is answered.
void ChatSearch::look()
{
    m_isAsked = true;
    if (!m_isFinding)
        inBackground(findAsked());
}

QCoro::Task<> ChatSearch::findAsked()
{
    const Turn life = m_life.current();
    m_isFinding = true;
    while (std::exchange(m_isAsked, false)) {
        const QString query = m_query;
        std::optional<QList<qint64>> hits;
        try {
            hits = co_await hitsOf(query);
        } catch (const std::exception &error) {
            qWarning("a chat can't be searched: %s", error.what());
        }
        if (!life.isCurrent())
            co_return;
        if (hits && query == m_query && !query.isEmpty())
            take(*hits);
    }
    m_isFinding = false;
    emit changed();
}

QCoro::Task<QList<qint64>> ChatSearch::hitsOf(QString query)
{
    if (m_list.followsDatabase())
        return m_providers.stack.messages().searchIds(m_chatId, query);
    return m_reader.run([query, messages = m_providers.chat.messages().getAllMessages(m_chatId)] { return hitsAmong(messages, query); });
}

void ChatSearch::take(const QList<qint64> &hits)
{
    const qint64 current = currentHit();
    const bool startsAnew = std::exchange(m_startsAnew, false) || m_index < 0;
    m_hits = hits;
    if (startsAnew) {
        stand(hits.isEmpty() ? -1 : 0);
        return;
    }
    m_index = int(hits.indexOf(current));
    if (m_index < 0 && !hits.isEmpty())                     // it was deleted
        m_index = 0;
    mark();
}

// All of the chat can be found, not only what was read on this computer.
QCoro::Task<> ChatSearch::loadHistory()
{
    const Turn life = m_life.current(), opening = m_openings.next();
    ChatProvider &chats = m_providers.chat;
    m_isLoading = true;
    bool isUnfinished = false;
    try {
        if (!m_list.followsDatabase()) {
            co_await chats.messages().expandWindowFully(m_chatId);
            if (opening.isCurrent())
                m_list.seed();
            else if (life.isCurrent() && !m_isOpen)         // closed before all had come
                shrinkWindow();
        }
        for (bool hasMore = opening.isCurrent() && m_list.followsDatabase(); hasMore;) {
            hasMore = co_await chats.loader().storeOlderMessages(m_chatId);
            if (!opening.isCurrent())
                co_return;
            if (hasQuery() && m_index < 0)
                look();
        }
    } catch (const std::exception &error) {                 // what there is can be searched
        qInfo("the history of a chat can't be loaded: %s", error.what());
        isUnfinished = true;
    }
    if (!opening.isCurrent())
        co_return;
    m_isLoading = false;
    m_isUnfinished = isUnfinished;
    if (hasQuery())
        look();
    emit changed();
}

void ChatSearch::goOn()
{
    if (!std::exchange(m_isUnfinished, false))
        return;
    inBackground(loadHistory());
    emit changed();
}

void ChatSearch::submit()
{
    goOn();
    if (m_hits.isEmpty())
        find();
    else
        next();
}

void ChatSearch::next()
{
    step(1);
}

void ChatSearch::previous()
{
    step(-1);
}

void ChatSearch::step(int distance)
{
    if (m_hits.isEmpty())
        return;
    const auto isGone = [this](qint64 id) { return m_providers.chat.messages().isGone(m_chatId, id); };
    const bool leavesGone = isGone(currentHit());
    m_index -= int(std::count_if(m_hits.begin(), m_hits.begin() + m_index, isGone));
    if (leavesGone && distance > 0)                         // the next one has taken its place
        --m_index;
    m_hits.removeIf(isGone);
    stand(m_hits.isEmpty() ? -1 : (m_index + distance + count()) % count());
}

void ChatSearch::stand(int index)
{
    m_index = index;
    mark();
    if (index >= 0)
        inBackground(m_list.scrollToMessage(m_hits[index]));
}

void ChatSearch::mark()
{
    m_messages.setSearch(m_query, currentHit());
    emit changed();
}
