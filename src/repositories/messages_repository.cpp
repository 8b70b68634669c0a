#include "messages_repository.h"

#include "database/sql_query.h"
#include "message_reader.h"
#include "message_rows.h"
#include "message_search.h"
#include "message_stream.h"
#include "utils/json.h"

std::unique_ptr<MessageStream> MessagesRepository::watchByChat(qint64 chatId, int firstPage)
{
    return std::make_unique<MessageStream>(m_database, *this, chatId, firstPage);
}

void MessagesRepository::setWindow(qint64 chatId, int size)
{
    m_windows.insert(chatId, size);
    emit windowChanged(chatId);
}

void MessagesRepository::expandWindow(qint64 chatId)
{
    setWindow(chatId, windowSizeFor(chatId) + windowStep);
}

void MessagesRepository::resetWindow(qint64 chatId)
{
    if (windowSizeFor(chatId) != windowStep)
        setWindow(chatId, windowStep);
}

void MessagesRepository::disposeAll()
{
    emit disposed();
}

QCoro::Task<bool> MessagesRepository::ensureMessageInWindow(qint64 chatId, qint64 messageId)
{
    const QPointer<MessagesRepository> self(this);
    const std::optional<int> newer = co_await m_database.read([=](SQLite::Database &db) -> std::optional<int> {
        const auto message = message_rows::findIn(db, chatId, messageId);
        return message ? std::optional(message_rows::countAfter(db, *message)) : std::nullopt;
    });
    constexpr int margin = 20;
    if (self && newer && windowSizeFor(chatId) < *newer + margin)
        setWindow(chatId, *newer + margin);
    co_return newer.has_value();
}

QCoro::Task<bool> MessagesRepository::hasMessage(qint64 chatId, qint64 messageId)
{
    return m_database.read([=](SQLite::Database &db) {
        return SqlQuery(db, "SELECT 1 FROM db_messages WHERE id = ? AND +chat_id = ?", messageId, chatId).next();
    });
}

QCoro::Task<int> MessagesRepository::countByChat(qint64 chatId)
{
    return m_database.read([=](SQLite::Database &db) {
        SqlQuery count(db, "SELECT count(*) FROM db_messages WHERE chat_id = ?", chatId);
        return count.next() ? int(count.integer(0)) : 0;
    });
}

QCoro::Task<std::optional<qint64>> MessagesRepository::oldestId(qint64 chatId)
{
    return m_database.read([=](SQLite::Database &db) {
        SqlQuery oldest(db, "SELECT id FROM db_messages WHERE chat_id = ? AND id > 0 ORDER BY created_at, abs(id) LIMIT 1", chatId);
        return oldest.next() ? std::optional(oldest.integer(0)) : std::nullopt;
    });
}

QCoro::Task<std::optional<qint64>> MessagesRepository::idOf(QString clientOpId)
{
    return m_database.read([clientOpId](SQLite::Database &db) {
        SqlQuery row(db, "SELECT id FROM db_messages WHERE client_op_id = ? ORDER BY id DESC LIMIT 1", clientOpId);
        return row.next() ? std::optional(row.integer(0)) : std::nullopt;
    });
}

QCoro::Task<QList<Message>> MessagesRepository::unsent()
{
    return m_database.read([](SQLite::Database &db) {
        SqlQuery query(db, MESSAGE_COLUMNS "WHERE id < 0 AND status = 'sending' ORDER BY id DESC");
        return MessageRowReader().readAll(query);
    });
}

QCoro::Task<std::optional<QList<Message>>> MessagesRepository::loadAround(qint64 chatId, qint64 messageId)
{
    return m_database.read([=](SQLite::Database &db) -> std::optional<QList<Message>> {
        const auto message = message_rows::findIn(db, chatId, messageId);
        if (!message)
            return std::nullopt;
        return message_rows::before(db, *message, pageSize) + QList{*message} + message_rows::after(db, *message, pageSize);
    });
}

QCoro::Task<QList<Message>> MessagesRepository::loadOlderThan(qint64 chatId, Message message)
{
    message.chatId = chatId;
    return m_database.read([=](SQLite::Database &db) { return message_rows::before(db, message, pageSize); });
}

QCoro::Task<QList<Message>> MessagesRepository::loadNewerThan(qint64 chatId, Message message)
{
    message.chatId = chatId;
    return m_database.read([=](SQLite::Database &db) { return message_rows::after(db, message, pageSize); });
}

QCoro::Task<QList<qint64>> MessagesRepository::searchIds(qint64 chatId, QString query)
{
    return MessageSearch::inChat(&m_database, MessageSearch(query), chatId);
}

QCoro::Task<QList<Message>> MessagesRepository::searchAll(QSet<qint64> excludedChatIds, QString query)
{
    return MessageSearch::inAllChats(&m_database, MessageSearch(query), excludedChatIds);
}

QCoro::Task<QList<Message>> MessagesRepository::messagesWithAttachmentType(qint64 chatId, QStringList types)
{
    QJsonArray marks;                       // as the stored JSON writes them
    for (const QString &type : types)
        marks.append(QString::fromUtf8("\"type\":" + json::compact(type)));
    return m_database.read([chatId, marks = json::compact(marks)](SQLite::Database &db) {
        SqlQuery rows(db, MESSAGE_COLUMNS "WHERE chat_id = ? AND attachments_json <> '[]' "
                          "AND EXISTS (SELECT 1 FROM json_each(?) WHERE instr(attachments_json, value)) "
                          "ORDER BY created_at DESC, id DESC LIMIT 5000", chatId, marks);
        return MessageRowReader().readAll(rows);
    });
}
