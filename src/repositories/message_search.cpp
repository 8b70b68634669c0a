/*
 * Searches by running a matcher over texts read from db_messages on the database thread. One chat
 * is read in one go and gives ids; the search across chats walks down the confirmed ids in parts,
 * keeps the newest hits between them, and loads full messages only at the end. An empty query
 * gives an empty list without reading.
 */
#include "message_search.h"

#include "database/sql_query.h"
#include "message_rows.h"

#include <algorithm>
#include <limits>

MessageSearch::MessageSearch(const QString &query) : m_text(query.trimmed(), Qt::CaseInsensitive) {}

QCoro::Task<QList<qint64>> MessageSearch::inChat(QPointer<AccountDatabase> database, MessageSearch search, qint64 chatId)
{
    if (search.isEmpty())
        co_return QList<qint64>();
    auto found = database->read([search, chatId](SQLite::Database &db) {
        QList<Hit> hits;
        SqlQuery row(db, "SELECT id, text, created_at FROM db_messages WHERE chat_id = ? AND text <> ''", chatId);
        while (row.next()) {
            if (search.matches(row.text(1)))
                hits.append({row.integer(2), row.integer(0)});
        }
        // Unsent messages have ids below zero, and lie among the others by their time.
        const auto place = [](const Hit &hit) { return std::pair(hit.second, std::abs(hit.id)); };
        std::sort(hits.begin(), hits.end(), [place](const Hit &one, const Hit &other) { return place(one) > place(other); });
        QList<qint64> ids;
        // first() must not be asked for more than there are.
        for (const Hit &hit : hits.first(std::min<qsizetype>(hits.size(), 500)))
            ids.append(hit.id);
        return ids;
    });
    co_return co_await found;
}

MessageSearch::Part MessageSearch::partBelow(SQLite::Database &db, qint64 id, const QSet<qint64> &excludedChatIds) const
{
    // Limits the rows looked at, not the hits, so a part stays short however few match.
    constexpr int rows = 10'000;
    Part part;
    int seen = 0;
    SqlQuery row(db, "SELECT text, id, chat_id, created_at FROM db_messages WHERE id > 0 AND id < ? ORDER BY id DESC LIMIT ?",
                 id, rows);
    while (row.next()) {                                    // reads no more of a row than it must: there are many
        if (matches(row.text(0)) && !excludedChatIds.contains(row.integer(2)))
            part.hits.append({row.integer(3), row.integer(1)});
        // Set just when the part is full: 25,000 messages give parts of 10,000, 10,000 and 5,000,
        // and the last leaves 0, which ends the caller's loop.
        if (++seen == rows)
            part.lastId = row.integer(1);
    }
    return part;
}

QCoro::Task<QList<Message>> MessageSearch::inAllChats(QPointer<AccountDatabase> database, MessageSearch search,
                                                      QSet<qint64> excludedChatIds)
{
    constexpr int most = 20;
    QList<Hit> newest;
    // In parts, so that a chat that is opened meanwhile does not wait for the whole search.
    qint64 below = search.isEmpty() ? 0 : std::numeric_limits<qint64>::max();
    // Goes on even when 20 hits are there, since a lower id may have a later time. The pointer is
    // checked again after each wait, as the database may be gone by then.
    while (below > 0 && database) {
        auto reading = database->read([=](SQLite::Database &db) { return search.partBelow(db, below, excludedChatIds); });
        const Part part = co_await reading;
        newest += part.hits;
        std::sort(newest.begin(), newest.end(), std::greater());
        newest = newest.mid(0, most);
        below = part.lastId;
    }
    if (newest.isEmpty() || !database)
        co_return QList<Message>();
    auto reading = database->read([newest](SQLite::Database &db) {
        QList<Message> messages;
        for (const Hit &hit : newest) {
            // A message deleted since the scan is left out, so fewer than 20 may come back.
            if (auto message = message_rows::find(db, hit.id))
                messages.append(std::move(*message));
        }
        return messages;
    });
    co_return co_await reading;
}
