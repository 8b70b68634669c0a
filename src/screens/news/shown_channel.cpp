/*
 * Merges a directory record and a chat into one value for the channel's profile, laying the chat
 * over the record, and builds the link and share text from the result.
 */
#include "shown_channel.h"

#include "config/api_config.h"
#include "texts/interface_text.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

// What the chat says holds, even when it is empty.
ShownChannel ShownChannel::of(const NewsChannel *channel, const Chat *chat)
{
    ShownChannel shown;
    if (channel)
        shown = {channel->name, channel->avatarUrl, channel->description};
    if (chat) {
        // A null string means the chat says nothing and leaves the record's value; an empty one
        // replaces it.
        const auto take = [](QString &value, const QString &own) { value = own.isNull() ? value : own; };
        take(shown.name, chat->name);
        take(shown.avatarUrl, chat->fullAvatarUrl());
        take(shown.description, chat->description);
        shown.zid = chat->zid;
    }
    shown.description = shown.description.trimmed();
    return shown;
}

QString ShownChannel::link() const
{
    return zid.isEmpty() ? QString() : ApiConfig::current().publicDomain + u'/' + zid;
}

QString ShownChannel::shareText() const
{
    // The ZID comes only from a chat, so a channel known by its record alone is shared by name.
    return zid.isEmpty() ? fixedText<"channelByName">().arg(name) : link();
}

void openChannelProfile(QQmlEngine *engine, const NewsChannel *channel, const Chat *chat)
{
    engineObject<Navigator>(engine)->push(u"ChannelProfileScreen"_s, {{u"channel"_s, QVariant::fromValue(ShownChannel::of(channel, chat))}});
}
