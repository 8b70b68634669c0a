/*
 * Runs news channels on top of ordinary chats. Each channel has a chat of its own, and a
 * subscription is simply membership in that chat. A post is kept twice under one id: as a
 * plain-text message in the chat, and as a Post with its HTML and media here. That shared id lets
 * reactions to a post be stored with the message. Muting is kept in the member while somebody
 * subscribes and in mutedBy after they leave, so isMuted looks in both places.
 */
#include "channels.h"

#include "chats.h"
#include "messages.h"
#include "reactions.h"
#include "service/world/records.h"

#include <QRegularExpression>

namespace standin {

namespace {

const int pageSize = 20;

QString plain(QString html)
{
    // Line ends are taken from the tags before all tags are stripped. Entities are decoded only
    // afterwards, so an escaped "&lt;b&gt;" stays in the text as "<b>" and isn't removed as a tag.
    html.replace(QRegularExpression("<br ?/?>|</p>"), "\n");
    html.remove(QRegularExpression("<[^>]*>"));
    // The ampersand comes last, or "&amp;lt;" would be decoded twice and end up as "<" where
    // "&lt;" is meant.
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
        // A missing, zero or negative page counts as the first. Posts are stored in the order they
        // were added, so the loop runs backwards to give the latest first. With 45 posts, page 3
        // skips 40 and shows the indexes 4 to 0; page 4 starts below zero and stays empty.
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
        Channel &left = channel(call);
        Chat &chat = m_world.chat(left.chat);
        // The setting has to be saved before the member is erased, because it is stored there.
        // subscribe restores it when the user comes back. For somebody who isn't subscribed this
        // changes nothing.
        if (isMuted(left, call.me))
            left.mutedBy << call.me;
        else
            left.mutedBy.remove(call.me);
        m_world.hub.endSubscription(call.me, "private-chat." + QString::number(chat.id));
        chat.members.erase(call.me);
        return Answer();
    });
    router.add("PUT", "/news/channels/{channel}/mute", [this](const Call &call) {
        Member *member = m_world.chat(channel(call).chat).member(call.me);
        // Without a membership there is no member to hold the setting.
        if (!member)
            throw Refusal(403, "Only subscribers mute a channel");
        member->isMuted = call.body["muted"].toBool();
        return Answer();
    });
    router.add("POST", "/news/posts/{post}/reactions", [this](const Call &call) {
        // The post's id is also its message's id, so the reaction goes to the message. Looking the
        // post up through post(call) counts as a view, here and in the route below.
        m_world.reactions->react(post(call).id, call.text("emoji"), Reactions::Toggle, call.cause());
        return Answer();
    });
    router.add("GET", "/news/posts/{post}/reactions", [this](const Call &call) {
        return reactionRecords(m_world, m_world.message(post(call).id), call.me);
    });
}

Id Channels::add(const QString &name, const QString &handle, const QString &description, const QString &avatar)
{
    Chat &chat = m_world.chatList->add("channel", name, 0);
    chat.description = description;
    chat.avatar = avatar;
    chat.isPublic = true;
    // Derived from the chat's id, so chat 12 gets "800012". The channel gets a separate id below,
    // and that is the one returned and used in the routes.
    chat.zid = QString::number(800000 + chat.id);
    const Id id = m_world.newId();
    m_channels[id] = {id, chat.id, handle};
    return id;
}

// Adds a post to the chat and to the channel and returns the id they share. Without a valid time
// it is dated now. An unknown channel id makes at() throw.
Id Channels::post(Id id, const QString &html, const QJsonArray &media, const QDateTime &at)
{
    Channel &target = m_channels.at(id);
    Message message;
    message.text = plain(html);
    message.createdAt = at.isValid() ? at : QDateTime::currentDateTimeUtc();
    for (const QJsonValue shown : media) {
        // Takes what follows "/media/": "/media/a/b.jpg" gives "a/b.jpg", and an address without
        // that part gives an empty string. Such an item isn't attached to the message but stays in
        // the media of the Post.
        const auto path = [&](const char *key) { return shown[key].toString().section("/media/", 1); };
        if (path("url").isEmpty())
            continue;
        // The message takes the type of the last item attached, with "image" for an item that
        // names none.
        message.type = shown["type"].toString("image");
        QJsonObject attached{{"id", m_world.newId()}, {"type", message.type}, {"path", path("url")}, {"width", shown["width"]}, {"height", shown["height"]}};
        if (!path("thumbnail_url").isEmpty())
            attached["thumbnail"] = path("thumbnail_url");
        message.attachments << attached;
    }
    const Event &event = m_world.messages->add(m_world.chat(target.chat), message, {});
    // The id is known only once the message has been added, so it is read from the event. The Post
    // keeps the HTML as given, whereas the message has the plain text.
    target.posts << Post{event.payload["message_id"].toInteger(), html, media, message.createdAt};
    return target.posts.last().id;
}

void Channels::subscribe(Id id, Id user)
{
    const Channel &target = m_channels.at(id);
    Chat &chat = m_world.chat(target.chat);
    // Somebody already subscribed is left alone, so a repeated request can't overwrite the current
    // mute setting with the saved one.
    if (!chat.member(user))
        m_world.chatList->join(chat, user).isMuted = target.mutedBy.contains(user);
}

bool Channels::isMuted(const Channel &channel, Id user) const
{
    const Member *member = m_world.chats.at(channel.chat).member(user);
    // The member's own setting wins, as mutedBy isn't updated while the user is subscribed.
    return member ? member->isMuted : channel.mutedBy.contains(user);
}

Channels::Channel &Channels::channel(const Call &call)
{
    const auto found = m_channels.find(call.id("channel"));
    if (found == m_channels.end())
        throw Refusal(404, "Channel not found");
    return found->second;
}

// Searches the posts of all channels, as the route names only the post. Finding one raises its
// view count before the reference is returned; paging through a channel doesn't.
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
        // Matches part of the name or of the handle, whatever the case. The plain list passes an
        // empty text, which each name contains, and so gets all channels.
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
        {"is_muted", isMuted(channel, viewer)}, {"chat_id", chat.id}};
    if (!chat.avatar.isEmpty())
        record["avatar_url"] = m_world.address("/media/" + chat.avatar);
    // The last post is the one added last, even if another has a later date. A channel without
    // posts has no such key.
    if (!channel.posts.isEmpty())
        record["last_post"] = postRecord(channel.posts.last(), viewer);
    return record;
}

QJsonObject Channels::postRecord(const Post &post, Id viewer) const
{
    QJsonArray media;
    for (const QJsonValue item : post.media) {
        // Works on a copy, so the stored post keeps its relative addresses and they are completed
        // anew for each answer.
        QJsonObject entry = item.toObject();
        for (const QString key : {"url", "thumbnail_url"}) {
            // Only addresses starting with a slash are completed; full ones stay as they are.
            // Reading through the non-const operator[] adds a missing key, so an item without a
            // thumbnail goes out with a null thumbnail_url.
            if (entry[key].toString().startsWith('/'))
                entry[key] = m_world.address(entry[key].toString());
        }
        media << entry;
    }
    // The views go out as text and start from 1000: a post looked up three times shows "1003".
    return {{"id", post.id}, {"text", post.text}, {"media", media}, {"views", QString::number(post.views + 1000)},
            {"published_at", timeText(post.at)}, {"reactions", reactionRecords(m_world, m_world.message(post.id), viewer)}};
}

}
