#pragma once

#include "utils/json.h"

// One file of a message, or its place on the map.
struct Attachment
{
    qint64 id = 0;
    QString type;                           // "image", "video", "voice", "audio", "file", "sticker", "location", ...
    QString path;                           // below the media address; "" = none
    std::optional<qint64> size;
    QString filename;
    QString mimeType;
    std::optional<int> width;
    std::optional<int> height;
    std::optional<int> duration;            // whole seconds
    QString thumbnail;
    QList<double> waveform;
    QString blurHash;                       // a tiny picture in Base64, with or without "data:...,"
    QString localFilePath;                  // the file on this machine while it is not uploaded

    // Location
    std::optional<double> latitude;
    std::optional<double> longitude;
    std::optional<int> accuracy;            // metres
    QString title;
    bool live = false;
    bool active = false;
    std::optional<QDateTime> expiresAt;
    std::optional<QDateTime> updatedAt;
    std::optional<double> heading;
    QJsonArray track;
    std::optional<QJsonObject> destination;
    std::optional<QJsonObject> checkpoint;

    static Attachment fromJson(const QJsonObject &json, json::Author author = json::Author::Service);
    QJsonObject toJson() const;

    bool isImage() const;
    bool isSticker() const;
    bool isGif() const;
    bool isVideo() const;                   // neither a voice note nor music that was sent as a video
    bool isAudio() const;
    bool isVoice() const;
    bool isLocation() const;
    bool isLiveNow() const;

    QString fullUrl() const;
    QString thumbnailUrl() const;           // null without a thumbnail
    QString cacheKey() const;               // "kolta_media_" and the path
    QString thumbnailCacheKey() const;      // null without a thumbnail
    QString formattedDuration() const;      // "mm:ss"; null without a duration

    bool operator==(const Attachment &) const = default;

private:
    bool looksLikeVoice() const;
    bool soundsLikeMusic() const;
};
