#include "attachment.h"

#include "addressed_file.h"
#include "config/api_config.h"
#include "utils/clock.h"
#include "utils/file_name.h"
#include "utils/shown_name.h"
#include "utils/time_text.h"

#include <QFileInfo>
#include <QSet>

#include <algorithm>
#include <cmath>

using namespace Qt::Literals::StringLiterals;

namespace {

bool hasMusicExtension(const QString &name)
{
    static const QSet<QString> extensions{u"mp3"_s,  u"m4a"_s, u"aac"_s, u"wav"_s,  u"ogg"_s, u"oga"_s, u"opus"_s,
                                          u"flac"_s, u"wma"_s, u"aiff"_s, u"aif"_s, u"caf"_s, u"amr"_s};
    const QString withoutQuery = name.section(u'?', 0, 0);
    const auto dot = withoutQuery.lastIndexOf(u'.');
    return dot >= 0 && extensions.contains(withoutQuery.mid(dot + 1).toLower());
}

QString cacheKeyOf(const QString &path)
{
    return "kolta_media_"_L1 + path;
}

bool liesAtAddress(qint64 id, const QString &path)
{
    return id == addressedFileId && (path.startsWith("https://"_L1) || path.startsWith("http://"_L1));
}

// Earlier versions stored a film's still picture in its file's place.
bool isStillPicture(const QString &path, const Attachment &file)
{
    return fileFormat(path) == "jpg"_L1 && !file.isImage() && fileFormat(file.filename) != "jpg"_L1;
}

} // namespace

Attachment Attachment::fromJson(const QJsonObject &json, json::Author author)
{
    Attachment file;
    file.id = std::max<qint64>(json::looseInt(json["id"_L1]).value_or(0), addressedFileId + 1);
    file.type = json::text(json["type"_L1]);
    file.path = json::text(json["path"_L1]);
    file.size = json::looseInt(json["size"_L1]);
    file.filename = json::text(json["filename"_L1]).removeIf(disguises);
    file.mimeType = json::text(json["mime_type"_L1]);
    file.width = json::looseInt(json["width"_L1]);
    file.height = json::looseInt(json["height"_L1]);
    file.duration = json::looseInt(json["duration"_L1]);
    file.thumbnail = json::filledText(json["thumbnail"_L1]);
    for (const QJsonValue &height : json["waveform"_L1].toArray())
        file.waveform.append(height.toDouble());
    file.blurHash = json::filledText(json["blur_hash"_L1]);
    if (author == json::Author::Program) {
        file.localFilePath = json::text(json["local_file_path"_L1]);
        file.localFileTime = json::time(json["local_file_time"_L1]);
        file.localPreviewPath = json::text(json["local_preview_path"_L1]);
        if (isStillPicture(file.localFilePath, file))
            file.localPreviewPath = std::exchange(file.localFilePath, QString());
    }

    file.latitude = json::looseNumber(json["lat"_L1]);
    file.longitude = json::looseNumber(json["lng"_L1]);
    if (const auto metres = json::strictNumber(json["accuracy_m"_L1]))
        file.accuracy = int(std::lround(*metres));
    file.title = shownName(json::text(json["title"_L1]));
    file.live = json::flag(json["live"_L1]);
    file.active = json::flag(json["active"_L1]);
    file.expiresAt = json::time(json["expires_at"_L1]);
    file.updatedAt = json::time(json["updated_at"_L1]);
    file.heading = json::strictNumber(json["heading"_L1]);
    file.track = json["track"_L1].toArray();
    file.destination = json::object(json["destination"_L1]);
    file.checkpoint = json::object(json["checkpoint"_L1]);
    return file;
}

QJsonObject Attachment::toJson() const
{
    QJsonObject json{{"id"_L1, id}, {"type"_L1, type}, {"path"_L1, path}};
    json::put(json, "size"_L1, size);
    json::put(json, "filename"_L1, filename);
    json::put(json, "mime_type"_L1, mimeType);
    json::put(json, "width"_L1, width);
    json::put(json, "height"_L1, height);
    json::put(json, "duration"_L1, duration);
    json::put(json, "thumbnail"_L1, thumbnail);
    if (!waveform.isEmpty()) {
        QJsonArray heights;
        for (const double height : waveform)
            heights.append(height);
        json.insert("waveform"_L1, heights);
    }
    json::put(json, "blur_hash"_L1, blurHash);
    json::put(json, "local_file_path"_L1, localFilePath);
    json::put(json, "local_file_time"_L1, localFileTime);
    json::put(json, "local_preview_path"_L1, localPreviewPath);

    json::put(json, "lat"_L1, latitude);
    json::put(json, "lng"_L1, longitude);
    json::put(json, "accuracy_m"_L1, accuracy);
    json::put(json, "title"_L1, title);
    if (live)
        json.insert("live"_L1, true);
    if (active)
        json.insert("active"_L1, true);
    json::put(json, "expires_at"_L1, expiresAt);
    json::put(json, "updated_at"_L1, updatedAt);
    json::put(json, "heading"_L1, heading);
    if (!track.isEmpty())
        json.insert("track"_L1, track);
    json::put(json, "destination"_L1, destination);
    json::put(json, "checkpoint"_L1, checkpoint);
    return json;
}

Attachment::Kind Attachment::kind() const
{
    if (type == "location"_L1 && latitude && longitude)
        return Location;
    if (type == "sticker"_L1)
        return Sticker;
    if (type == "image"_L1)
        return Image;
    if (type == "voice"_L1 || looksLikeVoice())
        return Voice;
    const bool isVideo = type == "video"_L1;
    if (type == "audio"_L1 || ((isVideo || type == "file"_L1) && soundsLikeMusic()))
        return Audio;
    return isVideo ? Video : File;
}

bool Attachment::isGif() const
{
    return mimeType.toLower() == "image/gif"_L1 || filename.toLower().endsWith(".gif"_L1);
}

bool Attachment::isLiveNow() const
{
    return isLocation() && live && active && (!expiresAt || *expiresAt > Clock::current().now());
}

QString Attachment::fullUrl() const
{
    return liesAtAddress(id, path) ? path : ApiConfig::current().storageUrl + u'/' + path;
}

QString Attachment::thumbnailUrl() const
{
    if (liesAtAddress(id, thumbnail))
        return thumbnail;
    return thumbnail.isEmpty() ? QString() : ApiConfig::current().storageUrl + u'/' + thumbnail;
}

QString Attachment::cacheKey() const
{
    return liesAtAddress(id, path) ? path : cacheKeyOf(path);
}

QString Attachment::thumbnailCacheKey() const
{
    return thumbnail.isEmpty() ? QString() : cacheKeyOf(thumbnail);
}

QString Attachment::formattedDuration() const
{
    return duration.value_or(0) > 0 ? time_text::minutesAndSeconds(*duration) : QString();
}

QString Attachment::ownFile() const
{
    const QFileInfo own(localFilePath);
    return own.isFile() && (path.isEmpty() || own.lastModified() == localFileTime) ? localFilePath : QString();
}

QString Attachment::unsentFile() const
{
    return path.isEmpty() ? ownFile() : QString();
}

QString Attachment::sameFile() const
{
    const QString own = ownFile();
    return QFileInfo(own).size() == size ? own : QString();         // else it was made smaller on its way
}

bool Attachment::looksLikeVoice() const
{
    if (filename.startsWith("voice_"_L1))
        return type != "file"_L1 || soundsLikeMusic();      // a document may be called so, too
    return type == "video"_L1 && mimeType.startsWith("audio/"_L1) && !hasMusicExtension(filename);
}

bool Attachment::soundsLikeMusic() const
{
    return mimeType.toLower().startsWith("audio/"_L1) || hasMusicExtension(filename) || hasMusicExtension(path);
}
