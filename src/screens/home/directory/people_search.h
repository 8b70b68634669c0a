/*
 * Stands behind a search dialog in QML: a query goes in, and rows, flags and a hint come out, all
 * but the constant rows announced by changed. Results are kept as separate lists and put together
 * in refresh(), so a changed subscription or language needs no new search. classBegin() must have
 * run before any other call, as it supplies the providers and texts.
 */
#pragma once

#include "screens/home/search/found_list.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlParserStatus>

class SessionProviders;
class Texts;

// Finds people and channels beyond the user's own: contacts at once, the rest once the user stops typing.
class PeopleSearch : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY changed)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
    Q_PROPERTY(bool hasFoundNobody READ hasFoundNobody NOTIFY changed)
    Q_PROPERTY(QString hint READ hint NOTIFY changed)               // in place of the results

public:
    using QObject::QObject;

    const QString &query() const { return m_query; }
    void setQuery(const QString &text);
    QAbstractItemModel *rows() { return &m_rows; }
    bool isEmpty() const { return m_rows.rowCount() == 0; }
    bool isLoading() const { return m_isLoading; }
    bool hasFoundNobody() const { return m_hasFoundNobody; }
    QString hint() const;

    Q_INVOKABLE void search();
    Q_INVOKABLE void writeTo(qint64 userId);
    Q_INVOKABLE void showCard(qint64 userId);
    Q_INVOKABLE void openChannel(qint64 channelId);
    Q_INVOKABLE void toggleSubscription(qint64 channelId);

    void classBegin() override;
    // There is nothing to load until a query is set, but the interface demands the method.
    void componentComplete() override {}

signals:
    void changed();
    void opened();                              // a chat or a feed: the dialog is in its way

private:
    void refresh();
    QCoro::Task<> findElsewhere();
    QCoro::Task<> openPersonalChat(qint64 userId);
    QCoro::Task<> openChatOf(NewsChannel channel);
    void openFeed(NewsChannel channel);
    QCoro::Task<> changeSubscription(qint64 channelId);
    const NewsChannel *channel(qint64 id) const;

    // Neither this nor the texts are owned; both are null until classBegin().
    SessionProviders *m_providers = nullptr;
    const Texts *m_texts = nullptr;
    QString m_query;
    FoundList m_rows;
    // Matches from memory, replaced at each change of the query.
    QList<User> m_contacts;
    // From the service, without the user's own account; may repeat contacts, which refresh()
    // leaves out.
    QList<User> m_people;
    QList<NewsChannel> m_channels;
    // Kept when the query changes, so that subscriptions made here stay visible in later results.
    QSet<qint64> m_subscribedIds;
    bool m_isLoading = false;
    bool m_hasFoundNobody = false;
    bool m_hasFailed = false;
    // Runs between the last change of the query and the search, and starts anew with each change.
    Timer m_pause;
    Turns m_searches;
    // Apart from m_searches, so that typing doesn't cancel a chat that is being opened.
    Turns m_openings;
    // Never advanced; its turn tells changeSubscription() whether this object still exists.
    Turns m_life;
};
