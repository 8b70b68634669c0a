#pragma once

#include "custom_emoji.h"

// A pack of custom emoji.
struct EmojiPack
{
    qint64 id = 0;
    QString name;
    QString shortName;
    int count = 0;
    QString previewUrl;
    bool isInstalled = false;
    QList<EmojiStatus> emojis;              // only of a pack that was asked for by itself

    static std::optional<EmojiPack> fromJson(const QJsonValue &value);     // never fails

    bool operator==(const EmojiPack &) const = default;
};
