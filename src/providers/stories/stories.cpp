#include "stories.h"

#include "providers/chat/chat_engine.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/session_providers.h"
#include "providers/transport/network_proxy_provider.h"
#include "services/chat/contact_events.h"
#include "services/media/video_compressor.h"
#include "services/stories/stories_service.h"
#include "stories_feed_provider.h"
#include "stories_upload_provider.h"
#include "story_events.h"
#include "utils/background.h"

Stories::Stories(SessionProviders &all)
    : service(all.own<StoriesService>(all.api)),
      feed(all.own<StoriesFeedProvider>(service)),
      // A compressor of their own: cancelling a chat's video leaves a story alone.
      uploads(all.own<StoriesUploadProvider>(StoriesUploadProvider::Ports{service, all.api, all.own<VideoCompressor>(all.folders.temporary),
                                                                          all.engine.database, all.engine.janitor, all.preferences,
                                                                          all.accounts})),
      events(all.own<StoryEvents>(all.socket, feed, all.auth))
{
    all.chatSettings.getStoryPushEnabled = [&service = service] { return service.getStoryPushEnabled(); };
    QObject::connect(&all.network, &NetworkProxyProvider::offlineChanged, &uploads, &StoriesUploadProvider::setOffline);
    QObject::connect(&uploads, &StoriesUploadProvider::storyPublished, &feed, [&feed = feed] { inBackground(feed.refresh()); });
    QObject::connect(&events, &StoryEvents::storyDeleted, &uploads,
                     [&uploads = uploads](qint64 storyId) { inBackground(uploads.removeByServerId(storyId)); });
    const ContactEvents *people = &all.engine.contactEvents;
    QObject::connect(people, &ContactEvents::userPatched, &feed, &StoriesFeedProvider::applyProfile);
    for (const auto relationChanged : {&ContactEvents::accepted, &ContactEvents::removed})      // their stories come or go unsaid
        QObject::connect(people, relationChanged, &feed, [&feed = feed] { inBackground(feed.refresh()); });
}
