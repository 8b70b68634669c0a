#include "channels.h"

#include "chats.h"
#include "messages.h"

#include <QRegularExpression>

namespace standin {

namespace {

const int pageSize = 20;

QString plain(QString html)
{
    html.replace(QRegularExpression("<br ?/?>|</p>"), "\n");
    html.remove(QRegularExpression("<[^>]*>"));
    return html.replace("&lt;", "<").replace("&gt;", ">").replace("&quot;", "\"").replace("&amp;", "&").trimmed();
}

}

Channels::Channels(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/news/channels", [this](const Call &call) { return list(call.me, {}); });
    router.add("GET", "/news/channels/search", [this](const Call &call) { return list(call.me, call.query("q")); });
    router.add("GET", "/news/channels/{channel}/posts", [this](const Call &call) {
        const QList<Post> &posts = channel(call).posts;
        const qsizetype skipped = (qMax(1, call.query("page").toInt()) - 1) * pageSize;
        QJsonArray page;
        for (qsizetype i = posts.size() - 1 - skipped; i >= 0 && page.size() < pageSize; --i)
            page << postRecord(posts[i], call.me);
        return page;
    });
    router.add("POST", "/news/channels/{channel}/subscribe", [this](const Call &call) {
        subscribe(channel(call).id, call.me);
        return Answer();
    });
    router.add("DELETE", "/news/channels/{channel}/subscribe", [this](const Call &call) {
        Chat &chat = m_world.chat(channel(call).chat);
        m_world.hub.endSubscription(call.me, "private-chat." + QString::number(chat.id));
        chat.members.erase(call.me);
        return Answer();
    });
    router.add("PUT", "/news/channels/{channel}/mute", [this](const Call &call) {
        Channel &muted = channel(call);
        const bool isMuted = call.body["muted"].toBool();
        if (isMuted)
            muted.mutedBy << call.me;
        else
            muted.mutedBy.remove(call.me);
        if (Member *member = m_world.chat(muted.chat).member(call.me))
            member->isMuted = isMuted;
        return Answer();
    });
    router.add("POST", "/news/posts/{post}/reactions", [this](const Call &call) {
        QList<Reaction> &all = post(call).reactions;
        const auto isSame = [&](const Reaction &r) { return r.user == call.me && r.emoji == call.text("emoji"); };
        if (all.removeIf(isSame) == 0)
            all << Reaction{call.me, call.text("emoji")};
        return Answer();
    });
    router.add("GET", "/news/posts/{post}/reactions", [this](const Call &call) { return reactions(post(call), call.me); });
}

Id Channels::add(const QString &name, const QString &handle, const QString &description, const QString &avatar)
{
    Chat &chat = m_world.chatList->add("channel", name, 0);
    chat.description = description;
    chat.avatar = avatar;
    chat.isPublic = true;
    chat.zid = QString::number(800000 + chat.id);
    const Id id = m_world.newId();
    m_channels[id] = {id, chat.id, handle};
    return id;
}

Id Channels::post(Id id, const QString &html, const QJsonArray &media, const QDateTime &at)
{
    Channel &target = m_channels.at(id);
    target.posts << Post{m_world.newId(), html, media, at.isValid() ? at : QDateTime::currentDateTimeUtc(), 0, {}};
    Message message;
    message.text = plain(html);
    message.createdAt = target.posts.last().at;
    for (const QJsonValue shown : media) {
        const auto path = [&](const char *key) { return shown[key].toString().section("/media/", 1); };
        if (path("url").isEmpty())
            continue;
        message.type = shown["type"].toString("image");
        QJsonObject attached{{"id", m_world.newId()}, {"type", message.type}, {"path", path("url")}, {"width", shown["width"]}, {"height", shown["height"]}};
        if (!path("thumbnail_url").isEmpty())
            attached["thumbnail"] = path("thumbnail_url");
        message.attachments << attached;
    }
    m_world.messages->add(m_world.chat(target.chat), message, {});
    return target.posts.last().id;
}

void Channels::subscribe(Id id, Id user)
{
    const Channel &target = m_channels.at(id);
    Chat &chat = m_world.chat(target.chat);
    if (!chat.member(user))
        m_world.chatList->join(chat, user).isMuted = target.mutedBy.contains(user);
}

Channels::Channel &Channels::channel(const Call &call)
{
    const auto found = m_channels.find(call.id("channel"));
    if (found == m_channels.end())
        throw Refusal(404, "Channel not found");
    return found->second;
}

Post &Channels::post(const Call &call)
{
    const Id id = call.id("post");
    for (auto &[number, channel] : m_channels) {
        for (Post &post : channel.posts) {
            if (post.id == id)
                return ++post.views, post;
        }
    }
    throw Refusal(404, "Post not found");
}

QJsonArray Channels::list(Id viewer, const QString &text) const
{
    QJsonArray found;
    for (const auto &[id, channel] : m_channels) {
        if (m_world.chats.at(channel.chat).name.contains(text, Qt::CaseInsensitive)
            || channel.handle.contains(text, Qt::CaseInsensitive))
            found << record(channel, viewer);
    }
    return found;
}

QJsonObject Channels::record(const Channel &channel, Id viewer) const
{
    const Chat &chat = m_world.chats.at(channel.chat);
    QJsonObject record{{"id", channel.id}, {"name", chat.name}, {"description", chat.description},
        {"telegram_handle", channel.handle}, {"is_subscribed", chat.member(viewer) != nullptr},
        {"is_muted", channel.mutedBy.contains(viewer)}, {"chat_id", chat.id}};
    if (!chat.avatar.isEmpty())
        record["avatar_url"] = m_world.address("/media/" + chat.avatar);
    if (!channel.posts.isEmpty())
        record["last_post"] = postRecord(channel.posts.last(), viewer);
    return record;
}

QJsonObject Channels::postRecord(const Post &post, Id viewer) const
{
    QJsonArray media;
    for (const QJsonValue item : post.media) {
        QJsonObject entry = item.toObject();
        for (const QString key : {"url", "thumbnail_url"}) {
            if (entry[key].toString().startsWith('/'))
                entry[key] = m_world.address(entry[key].toString());
        }
        media << entry;
    }
    return {{"id", post.id}, {"text", post.text}, {"media", media}, {"views", QString::number(post.views + 1000)},
            {"published_at", timeText(post.at)}, {"reactions", reactions(post, viewer)}};
}

QJsonArray Channels::reactions(const Post &post, Id viewer) const
{
    QStringList order;
    QHash<QString, QSet<Id>> people;
    for (const Reaction &reaction : post.reactions) {
        if (!order.contains(reaction.emoji))
            order << reaction.emoji;
        people[reaction.emoji] << reaction.user;
    }
    QJsonArray rows;
    for (const QString &emoji : order)
        rows << QJsonObject{{"emoji", emoji}, {"count", people[emoji].size()}, {"reacted", people[emoji].contains(viewer)}};
    return rows;
}

}
