/*
 * Stands behind the channel directory in QML: a query goes in, and a row model with flags for
 * empty and loading comes out. One signal, changed, serves all of them except rows, which is
 * constant because the model object stays the same while its contents change.
 */
#pragma once

#include "followed_channels.h"
#include "screens/home/search/found_list.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlParserStatus>

class SessionProviders;

// All channels of the service, and which of them the user follows.
class ChannelBrowser : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY changed)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)

public:
    using QObject::QObject;

    const QString &query() const { return m_query; }
    void setQuery(const QString &text);
    QAbstractItemModel *rows() { return &m_rows; }
    bool isEmpty() const { return m_rows.rowCount() == 0; }
    bool isLoading() const { return m_isLoading; }

    Q_INVOKABLE void toggleSubscription(qint64 channelId);
    Q_INVOKABLE void openZid(const QString &zid);           // the chat with that person, else the number is copied

    void classBegin() override;
    void componentComplete() override;

signals:
    void changed();

private:
    QCoro::Task<> load();
    QCoro::Task<> changeSubscription(qint64 channelId);
    QCoro::Task<> findPerson(QString zid);
    void refresh();

    // Not owned; null until classBegin().
    SessionProviders *m_providers = nullptr;
    QString m_query;
    FoundList m_rows;
    // The last answer, kept so that refresh() can rebuild the rows without asking again.
    QList<NewsChannel> m_channels;
    FollowedChannels m_followed;
    // True from the start, so that the empty list before the first answer isn't taken for a
    // result.
    bool m_isLoading = true;
    Turns m_searches;
    // Never advanced: its turn only tells a waiting change whether this object is still there.
    Turns m_life;
};
