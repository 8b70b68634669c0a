#pragma once

#include "models/news_channel.h"
#include "providers/chat/list/chat_table.h"
#include "utils/text_run.h"

#include <QtQml/qqmlregistration.h>

#include <functional>

class Texts;

// A row of what the sidebar's search has found.
struct FoundRow
{
    Q_GADGET
    QML_VALUE_TYPE(foundRow)
    Q_PROPERTY(Kind kind MEMBER kind CONSTANT)
    Q_PROPERTY(qint64 subject MEMBER subject CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString subtitle MEMBER subtitle CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString zid MEMBER zid CONSTANT)
    Q_PROPERTY(QString time MEMBER time CONSTANT)
    Q_PROPERTY(TextRuns snippet MEMBER snippet CONSTANT)
    Q_PROPERTY(bool isSubscribed MEMBER isSubscribed CONSTANT)
    Q_PROPERTY(bool isFollowing MEMBER isFollowing CONSTANT)

public:
    enum Kind { Header, ChatRow, Person, Channel, MessageRow };
    Q_ENUM(Kind)

    qint64 id = 0;                          // among all rows
    Kind kind = Header;
    qint64 subject = 0;                     // the id of the chat, person, channel or message
    QString title;
    QString subtitle;
    QString avatarUrl;
    QString zid;
    QString time;
    TextRuns snippet;
    bool isSubscribed = false;
    bool isFollowing = false;               // another one of its kind
    bool appears = false;                   // comes in with a motion, once

    static FoundRow of(const NewsChannel &channel, bool isSubscribed);
    bool operator==(const FoundRow &) const = default;
};

// What there is to find, and where. The messages and channels were found for the query already.
struct Searched
{
    QString query;                          // as typed
    std::optional<qint64> myUserId;
    QList<ChatPtr> chats;
    QList<User> contacts;
    QList<User> people;                     // found by the service
    QList<NewsChannel> channels;
    QSet<qint64> subscribedChannelIds;
    QList<Message> messages;
    std::function<QString(qint64 userId)> nickname = [](qint64) { return QString(); };     // null without one
    std::function<bool(qint64 chatId)> isLocked = [](qint64) { return false; };
};

QList<FoundRow> foundRows(const Searched &searched, const Texts &texts);

// Of an endless text the part that holds the match: its markup is read at each change of any chat.
QString partAround(const QString &text, const QString &query);

// The text about the match, which stands out; from a little before it on.
TextRuns snippetOf(const QString &text, const QString &query);
