#pragma once

#include "models/sticker_pack.h"

#include <QtQml/qqmlregistration.h>

#include <optional>

// A sticker pack that can be had: one of the service's, or an outside set that it can import.
struct StoreEntry
{
    Q_GADGET
    QML_VALUE_TYPE(storeEntry)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(int count MEMBER count CONSTANT)
    Q_PROPERTY(QString icon READ icon CONSTANT)
    Q_PROPERTY(QString pictureUrl MEMBER pictureUrl CONSTANT)
    Q_PROPERTY(bool isInstalled MEMBER isInstalled CONSTANT)
    Q_PROPERTY(bool isBeingAdded MEMBER isBeingAdded CONSTANT)

public:
    int id = 0;                             // its place in the catalogue
    std::optional<qint64> packId;           // none as long as the set isn't imported
    QString tgName;                         // of the outside set; "" = none
    QString title;
    int count = 0;
    QString type;                           // "video", "animated" or another
    QString pictureUrl;                     // "" = the icon stands for it
    bool isForAdults = false;
    bool isInstalled = false;
    bool isBeingAdded = false;

    static StoreEntry fromJson(const QJsonObject &json);    // never fails
    QString icon() const;
    bool isFoundBy(const QString &query) const;
    const StickerPack *installedIn(const QList<StickerPack> &packs) const;

    bool operator==(const StoreEntry &) const = default;
};
