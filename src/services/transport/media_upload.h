#pragma once

#include <QJsonArray>
#include <QString>

#include <optional>

struct MediaUpload
{
    qint64 chatId = 0;
    QString filePath;
    QString filename;                       // null = the file's own name
    QString type;                           // "voice", "file", ...; null = as the service sees it
    QString text;
    QJsonArray customEmoji;
    std::optional<qint64> replyToId;
    QString mediaGroupId;
    int width = 0;
    int height = 0;
    QString idempotencyKey;
};

struct HoneycombUpload
{
    qint64 chatId = 0;
    QString videoPath;
    QString thumbnailPath;
    int duration = 0;                       // seconds
    QString idempotencyKey;
};
