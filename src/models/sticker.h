#pragma once

#include <QJsonObject>

// One sticker of a pack.
struct Sticker
{
    qint64 id = 0;
    QString filePath;                       // "stickers/<folder of the pack>/.../<file>"; what a sticker message carries
    QString thumbnailPath;
    QString gifPath;
    QString emoji;
    QString fileType = QStringLiteral("webp");          // "webp", "tgs", "webm"
    bool isPremium = false;
    QString effectPath;

    static Sticker fromJson(const QJsonObject &json);   // throws JsonError unless "id" is an integer
    QJsonObject toJson() const;

    QString fullUrl() const;
    QString thumbnailUrl() const;           // null without the path, like the next two
    QString gifUrl() const;
    QString effectUrl() const;
    bool hasEffect() const { return isPremium && !effectPath.isEmpty(); }

    bool operator==(const Sticker &) const = default;
};
