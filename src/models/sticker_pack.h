#pragma once

#include <QJsonObject>

// A set of stickers, installed or in the catalogue.
struct StickerPack
{
    qint64 id = 0;
    QString name;
    QString tgName;                         // the outside set it was imported from
    QString previewImage;                   // path below the sticker address, or absolute
    QString stickerType = QStringLiteral("static");     // "static", "animated", "video"
    int stickerCount = 0;
    int premiumCount = 0;
    bool isPublic = true;
    bool isAdult = false;

    static StickerPack fromJson(const QJsonObject &json);       // throws JsonError without an "id"
    QJsonObject toJson() const;

    bool operator==(const StickerPack &) const = default;
};
