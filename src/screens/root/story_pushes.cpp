#include "story_pushes.h"

#include "l10n/texts.h"
#include "platform/push_port.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "providers/stories/story_events.h"
#include "services/shell/notification_service.h"
#include "utils/background.h"

using namespace Qt::StringLiterals;

StoryPushes::StoryPushes(SessionProviders &providers, const Texts &texts, PushPort &port)
    : m_providers(providers), m_texts(texts), m_port(port)
{
    connect(&providers.stories.events, &StoryEvents::storyCreated, this, [this](const Story &story) { inBackground(tellOf(story)); });
    const StoriesFeedProvider *feed = &providers.stories.feed;
    connect(feed, &StoriesFeedProvider::changed, this, [feed, &notifications = providers.notifications] {
        inBackground(notifications.cancelStories([feed](qint64 storyId) {
            const std::optional<Story> story = feed->story(storyId);
            return !story || story->viewedByMe;
        }));
    });
}

// Whose chat is kept from other eyes isn't named on the desktop either.
bool StoryPushes::isWanted(qint64 authorId) const
{
    ChatProvider &chats = m_providers.chat;
    const ChatPtr chat = chats.list().getChatByUserId(authorId);
    const bool isSecret = chat && (chats.list().isChatHidden(chat->id) || m_providers.security.isChatPinEnabled(chat->id));
    return m_providers.chatSettings.notifyStories() && !chats.session().isAppFocused && authorId != chats.session().currentUserId && !isSecret;
}

QCoro::Task<> StoryPushes::tellOf(Story story)
{
    if (!isWanted(story.userId))
        co_return;
    const QPointer<StoryPushes> self(this);
    StoriesFeedProvider &feed = m_providers.stories.feed;
    if (!feed.groupForUser(story.userId))                   // only the feed knows their name, and whether they are muted
        co_await feed.refresh();
    if (!self || !feed.story(story.id) || !isWanted(story.userId))
        co_return;
    const std::optional<StoryGroup> group = feed.groupForUser(story.userId);
    if (!group || group->notificationsMuted || !m_port.onMessage)
        co_return;
    PushMessage push;
    push.data = {{u"type"_s, u"story.created"_s}, {u"user_id"_s, QString::number(story.userId)}, {u"story_id"_s, QString::number(story.id)},
                 {u"title"_s, m_providers.nicknames.displayName(story.userId, group->user.name)},
                 {u"body"_s, m_texts.get<"newStoryNotice">()}, {u"avatar_url"_s, group->user.fullAvatarUrl()}};
    m_port.onMessage(push);
}
