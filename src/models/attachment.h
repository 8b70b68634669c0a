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
    QString localFilePath;                  // the file itself on this machine, which the user may change: see ownFile()
    std::optional<QDateTime> localFileTime; // when it was last changed before it was sent; older versions didn't keep that
    QString localPreviewPath;               // a film's still picture on this machine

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

    // What people see in it; attachment_sign.cpp names each. Voice notes and music can have been sent as videos or plain files.
    enum Kind { Location, Sticker, Image, Video, Voice, Audio, File };     // File stays the last one
    Kind kind() const;

    bool isLocation() const { return kind() == Location; }
    bool isSticker() const { return kind() == Sticker; }
    bool isImage() const { return kind() == Image || kind() == Sticker; }
    bool isVideo() const { return kind() == Video; }
    bool isVoice() const { return kind() == Voice; }
    bool isAudio() const { return kind() == Audio; }
    bool isGif() const;
    bool isLiveNow() const;

    QString fullUrl() const;
    QString thumbnailUrl() const;           // null without a thumbnail
    QString cacheKey() const;               // "kolta_media_" and the path
    QString thumbnailCacheKey() const;      // null without a thumbnail
    QString formattedDuration() const;      // "mm:ss"; null without a duration
    QString localPicture() const { return isVideo() ? localPreviewPath : localFilePath; }       // what is seen of it

    // The user's own on this machine. Null when it is gone; or was changed since it was sent, as what was sent stays as it was.
    QString ownFile() const;
    QString unsentFile() const;             // as long as the service hasn't got it
    QString sameFile() const;               // as long as it is what the service has, byte for byte

    bool operator==(const Attachment &) const = default;

private:
    bool looksLikeVoice() const;
    bool soundsLikeMusic() const;
};
