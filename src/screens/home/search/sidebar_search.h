/*
 * Offers the search to QML: the query goes in, rows comes out as one model that is the same object
 * throughout, and a single signal tells of every other property. The finds of each search stay in
 * members of their own, so that the rows can be rebuilt from them without searching again.
 */
#pragma once

#include "found_list.h"
#include "screens/home/directory/followed_channels.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>

class AppToast;
class OpenChat;
class SessionProviders;

// Finds chats, people, channels and messages while the user types.
class SidebarSearch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to the home screen")
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(bool isSearching READ isSearching NOTIFY changed)            // at the service
    Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY changed)
    Q_PROPERTY(bool hasFailed READ hasFailed NOTIFY changed)                // there may be more people

public:
    SidebarSearch(SessionProviders &providers, OpenChat &openChat, const Texts &texts, AppToast &toast);

    const QString &query() const { return m_query; }
    void setQuery(const QString &text);
    QAbstractItemModel *rows() { return &m_rows; }
    bool isSearching() const;
    bool isEmpty() const { return m_rows.rowCount() == 0; }
    bool hasFailed() const;

    Q_INVOKABLE void clear();
    Q_INVOKABLE void open(int row);
    Q_INVOKABLE bool canOpen(int row) const;
    // Unlike open(), it doesn't check the row, which must be one of the model's.
    Q_INVOKABLE bool takeArrival(int row) { return m_rows.takeArrival(*m_rows.at(row)); }
    Q_INVOKABLE void toggleSubscription(qint64 channelId);
    QCoro::Task<> openChatWithUser(qint64 userId);

signals:
    void changed();
    void feedWanted(const NewsChannel &channel);            // whose chat isn't to be had

private:
    void refresh();
    void followStored(const QSet<qint64> &chatIds);
    QCoro::Task<> findMessages();
    QCoro::Task<> findElsewhere();
    // The query comes by value, as m_query may change while the coroutine waits.
    QCoro::Task<> findChannels(QString query, Turn turn);
    QCoro::Task<> openChannel(NewsChannel channel);
    QCoro::Task<> changeSubscription(qint64 channelId);
    void openMessage(qint64 messageId);

    SessionProviders &m_providers;
    OpenChat &m_openChat;
    const Texts &m_texts;
    AppToast &m_toast;
    QString m_query;
    FoundList m_rows;
    QList<User> m_people;
    // Long texts are cut to the part around the match.
    QList<Message> m_messages;
    QList<NewsChannel> m_channels;
    FollowedChannels m_followed;
    // Serves both typing and followStored().
    Timer m_local;
    Timer m_global;
    // Moves on with each new query.
    Turns m_searches;
    // Nothing typed or opened moves it on.
    Turns m_life;
};
