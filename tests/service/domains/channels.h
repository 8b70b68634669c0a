#pragma once

#include "service/world/world.h"

namespace standin {

struct Post
{
    Id id = 0;
    QString text;                       // HTML
    QJsonArray media;
    QDateTime at;
    int views = 0;
};

// News channels. Each has a chat, too, which holds its subscribers and the plain text of its posts.
class Channels
{
public:
    explicit Channels(World &world);

    Id add(const QString &name, const QString &handle, const QString &description, const QString &avatar = {});
    Id post(Id channel, const QString &html, const QJsonArray &media = {}, const QDateTime &at = {});
    void subscribe(Id channel, Id user);

private:
    struct Channel
    {
        Id id = 0;
        Id chat = 0;
        QString handle;
        QList<Post> posts;                              // oldest first
        QSet<Id> mutedBy;                               // of those who have unsubscribed
    };

    bool isMuted(const Channel &channel, Id user) const;
    Channel &channel(const Call &call);
    Post &post(const Call &call);
    QJsonObject record(const Channel &channel, Id viewer) const;
    QJsonObject postRecord(const Post &post, Id viewer) const;
    QJsonArray list(Id viewer, const QString &text) const;

    World &m_world;
    std::map<Id, Channel> m_channels;
};

}
