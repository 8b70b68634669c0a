#include "upload_task.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

UploadTask::UploadTask(qint64 tempMessageId, qint64 chatId, const QString &filePath, const QString &clientOpId,
                       const QString &type, QObject *parent)
    : QObject(parent), tempMessageId(tempMessageId), chatId(chatId), filePath(filePath), clientOpId(clientOpId),
      type(type)
{
}

QJsonObject UploadTask::toResurrectJson() const
{
    QJsonObject json{
        {"tempMessageId"_L1, tempMessageId},
        {"chatId"_L1, chatId},
        {"filePath"_L1, filePath},
        {"type"_L1, type},
        {"clientOpId"_L1, clientOpId},
        {"shouldCompress"_L1, shouldCompress},
        {"sendAsFile"_L1, sendAsFile},
    };
    if (!customEmoji.isEmpty())
        json.insert("custom_emoji"_L1, customEmoji);
    json::put(json, "text"_L1, text);
    json::put(json, "originalSize"_L1, originalSize);
    json::put(json, "originalWidth"_L1, originalWidth);
    json::put(json, "originalHeight"_L1, originalHeight);
    json::put(json, "localPreviewPath"_L1, localPreviewPath);
    json::put(json, "originalFilename"_L1, originalFilename);
    json::put(json, "mediaGroupId"_L1, mediaGroupId);
    json::put(json, "replyToId"_L1, replyToId);
    json::put(json, "sentAt"_L1, sentAt);
    json::put(json, "errorCode"_L1, errorCode);
    return json;
}

std::unique_ptr<UploadTask> UploadTask::fromResurrectJson(const QJsonObject &json)
{
    auto task = std::make_unique<UploadTask>(
        json::requiredStrictInt(json, "tempMessageId"), json::requiredStrictInt(json, "chatId"),
        json::requiredText(json, "filePath"), json::text(json["clientOpId"_L1]), json::text(json["type"_L1]));
    for (const QJsonValue &emoji : json["custom_emoji"_L1].toArray()) {
        if (emoji.isObject())
            task->customEmoji.append(emoji);
    }
    task->text = json::text(json["text"_L1]);
    task->shouldCompress = json::isTrue(json["shouldCompress"_L1]);
    task->sendAsFile = json::isTrue(json["sendAsFile"_L1]);
    task->originalSize = json::strictInt(json["originalSize"_L1]);
    task->originalWidth = json::strictInt(json["originalWidth"_L1]);
    task->originalHeight = json::strictInt(json["originalHeight"_L1]);
    const QString preview = json::text(json["localPreviewPath"_L1]);
    task->localPreviewPath = preview == task->filePath ? QString() : preview;           // earlier versions named the file itself
    task->originalFilename = json::text(json["originalFilename"_L1]);
    task->mediaGroupId = json::text(json["mediaGroupId"_L1]);
    task->replyToId = json::strictInt(json["replyToId"_L1]);
    task->sentAt = json::time(json["sentAt"_L1]);
    task->errorCode = json::strictInt(json["errorCode"_L1]);
    task->wasSent = true;
    task->setPhase(Failed);
    return task;
}

void UploadTask::setProgress(double progress)
{
    if (m_progress == progress)
        return;
    m_progress = progress;
    emit progressChanged();
}

void UploadTask::setPhase(Phase phase)
{
    if (m_phase == phase)
        return;
    m_phase = phase;
    emit phaseChanged();
}

bool UploadTask::isActive() const
{
    return m_phase != Completed && m_phase != Failed;
}
