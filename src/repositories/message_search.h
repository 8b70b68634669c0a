#pragma once

#include "database/account_database.h"
#include "models/message.h"

#include <QStringMatcher>

// Looks for a text in the stored messages, in whatever letter case.
class MessageSearch
{
public:
    explicit MessageSearch(const QString &query);

    // At most 500, newest first
    static QCoro::Task<QList<qint64>> inChat(QPointer<AccountDatabase> database, MessageSearch search, qint64 chatId);
    // At most 20 confirmed messages, newest first
    static QCoro::Task<QList<Message>> inAllChats(QPointer<AccountDatabase> database, MessageSearch search,
                                                  QSet<qint64> excludedChatIds);

private:
    struct Hit
    {
        qint64 second;
        qint64 id;
        auto operator<=>(const Hit &) const = default;
    };
    struct Part
    {
        QList<Hit> hits;
        qint64 lastId = 0;                  // the lowest that was looked at; 0 = that was all
    };

    bool isEmpty() const { return m_text.pattern().isEmpty(); }
    bool matches(QByteArrayView text) const { return mayHold(text) && m_text.indexIn(QString::fromUtf8(text)) >= 0; }
    bool mayHold(QByteArrayView text) const;        // passes most texts by without decoding them
    Part partBelow(SQLite::Database &db, qint64 id, const QSet<qint64> &excludedChatIds) const;

    QStringMatcher m_text;
    QByteArray m_lower, m_upper;            // in UTF-8, letter below letter; empty where their lengths differ
};
