#pragma once

#include "models/sticker_pack.h"

#include <QtQml/qqmlregistration.h>

#include <optional>

// To which pack a received sticker belongs.
struct StickerPackCard
{
    Q_GADGET
    QML_VALUE_TYPE(stickerPackCard)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString previewUrl MEMBER previewUrl CONSTANT)
    Q_PROPERTY(bool isInstalled MEMBER isInstalled CONSTANT)

public:
    QString folder;                         // by which the service knows the pack
    QString title;
    QString previewUrl;
    bool isInstalled = false;

    static QString folderOf(const QString &stickerPath);    // null when the path names none
    // `installed`: the pack, when the account has it.
    static StickerPackCard of(const QString &folder, const std::optional<StickerPack> &installed);

    bool operator==(const StickerPackCard &) const = default;
};
