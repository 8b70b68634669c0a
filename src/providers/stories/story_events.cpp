#include "story_events.h"

#include "providers/account/auth_provider.h"
#include "services/transport/web_socket_service.h"
#include "stories_feed_provider.h"
#include "utils/background.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

StoryEvents::StoryEvents(WebSocketService &socket, StoriesFeedProvider &feed, const AuthProvider &auth)
{
    const auto on = [this, &socket](const QString &event, const std::function<void(const QJsonObject &)> &handle) {
        socket.on(event, this, [this, handle](const SocketEvent &told) {
            if (m_isListening)
                handle(told.data);
        });
    };
    on(u"story.created"_s, [this, &feed](const QJsonObject &data) {
        const auto story = json::readable<Story>(data);
        if (!story)
            return;
        const bool isNew = !feed.story(story->id);
        feed.applyCreated(*story);
        if (isNew)
            emit storyCreated(*story);
    });
    on(u"story.updated"_s, [&feed](const QJsonObject &data) {
        if (const auto story = json::readable<Story>(data))
            feed.applyUpdated(*story);
    });
    on(u"story.viewed"_s, [&feed, &auth](const QJsonObject &data) {
        const QJsonValue viewer = data["viewer"_L1]["id"_L1];
        feed.applyViewed(json::requiredInt(data, "story_id"), auth.user() && viewer.isDouble() && json::looseInt(viewer) == auth.user()->id);
    });
    on(u"story.deleted"_s, [this, &feed](const QJsonObject &data) {
        const qint64 storyId = json::requiredInt(data, "story_id");
        feed.applyDeleted(storyId, json::requiredInt(data, "user_id"));
        emit storyDeleted(storyId);
    });
    on(u"story.hidden_for_me"_s, [&feed](const QJsonObject &data) {
        feed.applyDeleted(json::requiredInt(data, "story_id"), json::requiredInt(data, "author_id"));
    });
    on(u"story.author_hidden"_s, [&feed](const QJsonObject &data) { feed.applyAuthorHidden(json::requiredInt(data, "author_id")); });
    for (const QString &event : {u"story.author_unhidden"_s, u"story.unhidden_for_me"_s})
        on(event, [&feed](const QJsonObject &) { inBackground(feed.refresh()); });
    connect(&socket, &WebSocketService::resubscribed, this, [this, &feed] {     // nothing repeats what was told while it was away
        if (m_isListening)
            inBackground(feed.refresh());
    });
}
