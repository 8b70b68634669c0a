#pragma once

#include "story_group.h"

#include <QCoroTask>

#include <chrono>
#include <functional>

class ApiService;

// A file that is to become a story.
struct StoryUpload
{
    QString filePath;
    QString mediaType;                      // "image", "video"
    std::optional<int> durationMs;
    QString caption;
    QList<qint64> hiddenFromUserIds;
    bool archiveInProfile = true;
    QString idempotencyKey;                 // the same key twice makes one story
};

// The REST calls of stories. They throw what ApiService throws, unless said otherwise.
class StoriesService
{
public:
    explicit StoriesService(ApiService &api) : m_api(api) {}
    ApiService &api() const { return m_api; }

    QCoro::Task<QList<StoryGroup>> getFeed();
    QCoro::Task<QList<Story>> getUserStories(qint64 userId);        // the oldest first

    QCoro::Task<> markViewed(qint64 storyId);                       // never fails
    QCoro::Task<> like(qint64 storyId);
    QCoro::Task<> unlike(qint64 storyId);
    QCoro::Task<> report(qint64 storyId);

    QCoro::Task<Story> upload(StoryUpload story, std::function<void(double)> onProgress);      // 0 to 1
    static std::chrono::seconds uploadLimit(qint64 bytes);
    QCoro::Task<> remove(qint64 storyId);
    QCoro::Task<Story> updateCaption(qint64 storyId, QString caption);
    QCoro::Task<QList<QJsonObject>> getViewers(qint64 storyId);

    QCoro::Task<> mutePushForAuthor(qint64 userId);
    QCoro::Task<> unmutePushForAuthor(qint64 userId);
    QCoro::Task<std::optional<bool>> getStoryPushEnabled();         // never fails; absent when the service didn't say
    QCoro::Task<> setStoryPushEnabled(bool enabled);

    // People who see none of the own stories
    QCoro::Task<QList<User>> getHiddenFrom();
    QCoro::Task<> addHiddenFrom(qint64 userId);
    QCoro::Task<> removeHiddenFrom(qint64 userId);

    // People who don't see one of them
    QCoro::Task<QList<User>> getStoryHiddenFrom(qint64 storyId);
    QCoro::Task<> addStoryHiddenFrom(qint64 storyId, qint64 userId);
    QCoro::Task<> removeStoryHiddenFrom(qint64 storyId, qint64 userId);

private:
    QCoro::Task<QList<User>> usersAt(QString path);

    ApiService &m_api;
};
