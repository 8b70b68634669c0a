#pragma once

#include "models/story.h"

enum class StoryUploadStatus { pending, compressing, uploading, done, failed };

// What the editors make of a picture or a film.
struct StoryEditResult
{
    QString path;
    bool isVideo = false;
    QString caption;                        // null = none
    std::optional<int> trimStartMs;         // both or neither
    std::optional<int> trimEndMs;
    QList<qint64> hiddenFromUserIds;
    bool archiveInProfile = true;
};

// One story on its way to the service.
struct StoryUploadTask
{
    QString id;                             // also what makes one story of two attempts
    QString localPath;
    bool isVideo = true;
    QDateTime createdAt;
    StoryUploadStatus status = StoryUploadStatus::pending;
    double progress = 0;                    // of compressing or uploading, 0 to 1
    int retries = 0;                        // made without being asked
    QString error;                          // for the user
    QString compressedPath;
    QString remoteUrl;
    std::optional<int> durationMs;          // of a trimmed film
    QString caption;
    std::optional<int> trimStartMs;
    std::optional<int> trimEndMs;
    QList<qint64> hiddenFromUserIds;
    bool archiveInProfile = true;
    std::optional<Story> serverStory;

    static StoryUploadTask of(const StoryEditResult &story);        // a new one
    static StoryUploadTask fromJson(const QJsonObject &json);       // throws JsonError
    QJsonObject toJson() const;

    QString fileToSend() const { return compressedPath.isEmpty() ? localPath : compressedPath; }
    bool isDone() const { return status == StoryUploadStatus::done; }
    bool hasFailed() const { return status == StoryUploadStatus::failed; }
    bool isAtWork() const { return status == StoryUploadStatus::compressing || status == StoryUploadStatus::uploading; }

    bool operator==(const StoryUploadTask &) const = default;
};
