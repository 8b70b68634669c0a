#pragma once

#include "models/news_channel.h"
#include "shown_post.h"
#include "utils/turns.h"

#include <QAbstractListModel>
#include <QCoroTask>
#include <QQmlParserStatus>

class QQmlEngine;
class SessionProviders;

// The posts of a channel, the newest first and page by page, and what the user does with them.
class NewsFeed : public QAbstractListModel, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QVariant channel READ channel WRITE setChannel NOTIFY channelChanged)    // a NewsChannel, given once
    Q_PROPERTY(QString name READ name NOTIFY channelChanged)
    Q_PROPERTY(QString avatarUrl READ avatarUrl NOTIFY channelChanged)
    Q_PROPERTY(bool isMuted READ isMuted NOTIFY channelChanged)
    Q_PROPERTY(bool isLoading MEMBER m_isLoading NOTIFY loadingChanged)                 // the first page
    Q_PROPERTY(bool isLoadingMore MEMBER m_isLoadingMore NOTIFY loadingChanged)

public:
    using QAbstractListModel::QAbstractListModel;

    static void show(QQmlEngine *engine, const NewsChannel &channel);       // on a page of its own

    QVariant channel() const { return QVariant::fromValue(m_channel); }
    void setChannel(const QVariant &channel);
    QString name() const { return m_channel.name; }
    QString avatarUrl() const { return m_channel.avatarUrl; }
    bool isMuted() const { return m_channel.isMuted; }

    Q_INVOKABLE void loadMore();                            // the oldest post is near
    Q_INVOKABLE void toggleMute();
    Q_INVOKABLE void toggleReaction(qint64 postId, const QString &emoji);
    Q_INVOKABLE void copyToChat(const ShownPost &post, qint64 chatId);
    Q_INVOKABLE void openProfile();

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_posts.size()); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{PostRole, "post"}, {ReactionsRole, "reactions"}}; }

    void classBegin() override;
    void componentComplete() override;

signals:
    void channelChanged();
    void loadingChanged();

private:
    enum Role { PostRole = Qt::UserRole, ReactionsRole };   // apart: a reaction leaves the bubble as it is

    QCoro::Task<> loadPage();
    void seedDimsFromPosts(const QList<NewsPost> &posts);
    void append(QList<NewsPost> posts);
    QCoro::Task<> mute(bool isMuted);
    QCoro::Task<> react(qint64 postId, QString emoji);
    QCoro::Task<> copy(NewsPost post, qint64 chatId);
    int rowOf(qint64 postId) const;                         // -1 without one

    SessionProviders *m_providers = nullptr;
    NewsChannel m_channel;
    QList<ShownPost> m_posts;
    int m_page = 0;                                         // the last one asked for
    bool m_hasMore = true;
    bool m_isLoading = true;
    bool m_isLoadingMore = false;
    Turns m_life;
};
