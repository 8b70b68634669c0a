#include "custom_emoji.h"

#include "config/api_config.h"
#include "utils/clock.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

std::optional<EmojiStatus> EmojiStatus::fromJson(const QJsonValue &value)
{
    const QJsonObject json = value.toObject();
    const auto id = json::looseInt(json["id"_L1]);
    QString picture;
    for (const auto key : {"thumb_url"_L1, "url"_L1, "webp_url"_L1}) {
        if (picture.isEmpty())
            picture = json::filledText(json[key]);
    }
    if (!id || picture.isEmpty())
        return std::nullopt;

    EmojiStatus status;
    status.id = *id;
    status.packId = json::looseInt(json["pack_id"_L1]).value_or(0);
    status.emoji = json::text(json["emoji"_L1]);
    status.fileType = json["file_type"_L1].toString(status.fileType);
    status.thumbUrl = picture;
    const QString url = json::filledText(json["url"_L1]);
    status.url = url.isNull() ? picture : url;
    status.webpUrl = json::text(json["webp_url"_L1]);
    status.needsRepainting = json::flag(json["needs_repainting"_L1]);
    status.expiresAt = json::time(json["expires_at"_L1]);
    for (const QJsonValue &keyword : json["keywords"_L1].toArray())
        status.keywords.append(keyword.toVariant().toString());
    return status;
}

QList<EmojiStatus> EmojiStatus::listed(const QJsonValue &list)
{
    QList<EmojiStatus> emojis = json::readableList<EmojiStatus>(list);
    for (EmojiStatus &emoji : emojis)
        emoji.isListed = true;
    return emojis;
}

QJsonObject EmojiStatus::toJson() const
{
    return {
        {"id"_L1, id},
        {"pack_id"_L1, packId},
        {"emoji"_L1, emoji},
        {"file_type"_L1, fileType},
        {"url"_L1, url},
        {"thumb_url"_L1, thumbUrl},
        {"webp_url"_L1, webpUrl.isNull() ? QJsonValue() : QJsonValue(webpUrl)},
        {"needs_repainting"_L1, needsRepainting},
        {"expires_at"_L1, expiresAt ? QJsonValue(json::toIsoUtc(*expiresAt)) : QJsonValue()},
        {"keywords"_L1, QJsonArray::fromStringList(keywords)},
    };
}

bool EmojiStatus::isExpired() const
{
    return expiresAt && *expiresAt <= Clock::current().now();
}

bool EmojiStatus::isLottie() const
{
    return fileType == "tgs"_L1;
}

bool EmojiStatus::canMove() const
{
    return isLottie() || fileType == "webp"_L1 || (fileType == "webm"_L1 && !webpUrl.isEmpty());
}

bool EmojiStatus::mayBeFetched() const
{
    const auto isFine = [](const QString &address) { return address.isEmpty() || ApiConfig::isOfService(address); };
    return isListed || (isFine(thumbUrl) && isFine(url) && isFine(webpUrl));
}

QString EmojiStatus::pictureUrl(bool isMoving) const
{
    if (!isMoving || !canMove())
        return thumbUrl;
    return fileType == "webm"_L1 ? webpUrl : url;
}
