#pragma once

#include "statement_cache.h"
#include "utils/utc.h"

#include <QDateTime>
#include <QString>

#include <optional>

// A prepared statement that speaks the program's types. Null texts, empty optionals and invalid times are NULL;
// times are whole Unix seconds. The database keeps what it compiled for the next query with the same text, so the
// text should hold no values.
class SqlQuery
{
public:
    template<typename... Values>
    SqlQuery(SQLite::Database &db, const char *sql, const Values &...values) : SqlQuery(db, sql)
    {
        bindAll(values...);
    }
    SqlQuery(SQLite::Database &db, const char *sql) : m_place(StatementCache::placeOf(db, sql))
    {
        // Taken out of its place while it runs: a job may want the same statement again for the row it is reading.
        if (m_place)
            m_statement = std::move(*m_place);
        if (!m_statement)
            m_statement = std::make_unique<SQLite::Statement>(db, sql);
    }
    ~SqlQuery()
    {
        if (!m_place)
            return;
        m_statement->tryReset();
        m_statement->clearBindings();
        *m_place = std::move(m_statement);
    }
    SqlQuery(const SqlQuery &) = delete;
    SqlQuery &operator=(const SqlQuery &) = delete;

    // Makes the statement ready to run once more, with other values.
    template<typename... Values>
    SqlQuery &again(const Values &...values)
    {
        m_statement->reset();
        bindAll(values...);
        return *this;
    }

    bool next() { return m_statement->executeStep(); }
    int run() { return m_statement->exec(); }            // the number of changed rows

    // Values of the row that next() stepped on
    bool isNull(int column) const { return m_statement->isColumnNull(column); }
    qint64 integer(int column) { return m_statement->getColumn(column).getInt64(); }
    QString text(int column)
    {
        const QByteArrayView value = utf8(column);
        return value.isNull() ? QString() : QString::fromUtf8(value);
    }
    QByteArrayView utf8(int column)                     // until the next row
    {
        const auto value = m_statement->getColumn(column);
        const char *data = value.getText(nullptr);      // before its size, which depends on the conversion
        return {data, data ? value.getBytes() : 0};
    }
    QByteArray bytes(int column)
    {
        const auto value = m_statement->getColumn(column);
        const char *data = value.getText();
        return QByteArray(data, value.getBytes());
    }
    QDateTime time(int column) { return isNull(column) ? QDateTime() : QDateTime::fromSecsSinceEpoch(integer(column), utc); }

    std::optional<qint64> maybeInteger(int column) { return isNull(column) ? std::nullopt : std::optional(integer(column)); }
    std::optional<QDateTime> maybeTime(int column) { return isNull(column) ? std::nullopt : std::optional(time(column)); }

private:
    template<typename... Values>
    void bindAll(const Values &...values)
    {
        int index = 0;
        (bind(++index, values), ...);
    }

    template<typename Number>
        requires std::is_integral_v<Number>
    void bind(int index, Number value) { m_statement->bind(index, int64_t(value)); }
    void bind(int index, double value) { m_statement->bind(index, value); }
    void bind(int index, const QByteArray &utf8)
    {
        if (utf8.isNull())
            m_statement->bind(index);
        else
            m_statement->bind(index, utf8.toStdString());
    }
    void bind(int index, const QString &text) { bind(index, text.isNull() ? QByteArray() : text.toUtf8()); }
    void bind(int index, const char *text) { m_statement->bind(index, text); }
    void bind(int index, const QDateTime &time)
    {
        if (time.isValid())
            bind(index, time.toSecsSinceEpoch());
        else
            m_statement->bind(index);
    }
    template<typename Value>
    void bind(int index, const std::optional<Value> &value)
    {
        if (value)
            bind(index, *value);
        else
            m_statement->bind(index);
    }

    StatementCache::Place *m_place;
    std::unique_ptr<SQLite::Statement> m_statement;
};
