#include "story_upload_task.h"

#include "utils/clock.h"
#include "utils/json.h"

#include <QRandomGenerator>

using namespace Qt::Literals::StringLiterals;

namespace {

const QStringList statusNames{u"pending"_s, u"compressing"_s, u"uploading"_s, u"done"_s, u"failed"_s};

QJsonValue orNull(const QString &text)
{
    return text.isNull() ? QJsonValue() : text;
}

QJsonValue orNull(const std::optional<int> &number)
{
    return number ? QJsonValue(*number) : QJsonValue();
}

QJsonObject storedForm(const Story &story)
{
    return {{"id", story.id}, {"media_url", story.mediaUrl}, {"media_type", story.mediaType}, {"user_id", story.userId},
            {"created_at", json::toIsoUtc(story.createdAt)}, {"expires_at", json::toIsoUtc(story.expiresAt)}};
}

} // namespace

StoryUploadTask StoryUploadTask::of(const StoryEditResult &story)
{
    StoryUploadTask task;
    task.createdAt = Clock::current().now();
    task.id = u"%1_%2"_s.arg(task.createdAt.toMSecsSinceEpoch() * 1000).arg(QRandomGenerator::global()->bounded(65536));
    task.localPath = story.path;
    task.isVideo = story.isVideo;
    task.caption = story.caption;
    task.trimStartMs = story.trimStartMs;
    task.trimEndMs = story.trimEndMs;
    if (story.trimStartMs && story.trimEndMs && *story.trimStartMs < *story.trimEndMs)
        task.durationMs = *story.trimEndMs - *story.trimStartMs;
    task.hiddenFromUserIds = story.hiddenFromUserIds;
    task.archiveInProfile = story.archiveInProfile;
    return task;
}

StoryUploadTask StoryUploadTask::fromJson(const QJsonObject &json)
{
    StoryUploadTask task;
    task.id = json::requiredText(json, "id");
    task.localPath = json::requiredText(json, "localPath");
    task.isVideo = json::isTrue(json["isVideo"_L1], true);
    task.createdAt = json::requiredTime(json, "createdAt");
    task.status = StoryUploadStatus(std::max<qsizetype>(0, statusNames.indexOf(json::text(json["status"_L1]))));
    task.progress = json::strictNumber(json["progress"_L1]).value_or(0);
    task.retries = int(json::looseInt(json["retries"_L1]).value_or(0));
    task.error = json::text(json["error"_L1]);
    task.compressedPath = json::text(json["compressedPath"_L1]);
    task.remoteUrl = json::text(json["remoteUrl"_L1]);
    task.durationMs = json::looseInt(json["durationMs"_L1]);
    task.caption = json::text(json["caption"_L1]);
    task.trimStartMs = json::looseInt(json["trimStartMs"_L1]);
    task.trimEndMs = json::looseInt(json["trimEndMs"_L1]);
    for (const QJsonValue &entry : json["hiddenFromUserIds"_L1].toArray()) {
        const auto userId = json::looseInt(entry);
        if (!userId)
            throw JsonError(u"It is not clear from whom the story is hidden"_s);
        task.hiddenFromUserIds.append(*userId);
    }
    task.archiveInProfile = json::isTrue(json["archiveInProfile"_L1], true);
    task.serverStory = json::readable<Story>(json["serverStory"_L1]);
    return task;
}

QJsonObject StoryUploadTask::toJson() const
{
    QJsonObject json{
        {"id", id},
        {"localPath", localPath},
        {"isVideo", isVideo},
        {"createdAt", createdAt.toLocalTime().toString(Qt::ISODateWithMs)},
        {"status", statusNames[int(status)]},
        {"progress", progress},
        {"retries", retries},
        {"error", orNull(error)},
        {"compressedPath", orNull(compressedPath)},
        {"remoteUrl", orNull(remoteUrl)},
        {"durationMs", orNull(durationMs)},
        {"caption", orNull(caption)},
        {"trimStartMs", orNull(trimStartMs)},
        {"trimEndMs", orNull(trimEndMs)},
        {"hiddenFromUserIds", hiddenFromUserIds.isEmpty() ? QJsonValue() : json::array(hiddenFromUserIds)},
        {"archiveInProfile", archiveInProfile},
    };
    if (serverStory)
        json.insert("serverStory"_L1, storedForm(*serverStory));
    return json;
}
