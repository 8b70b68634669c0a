#pragma once

#include "models/sticker.h"
#include "models/sticker_pack.h"
#include "utils/value_rows.h"

#include <QtQml/qqmlregistration.h>

#include <optional>

// A pack in the panel's strip.
struct PackTab
{
    Q_GADGET
    QML_VALUE_TYPE(packTab)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString letter MEMBER letter CONSTANT)
    Q_PROPERTY(QString pictureUrl MEMBER pictureUrl CONSTANT)
    Q_PROPERTY(bool isPremium MEMBER isPremium CONSTANT)

public:
    qint64 id = 0;
    QString name;
    QString letter;                         // where there is no picture
    QString pictureUrl;
    bool isPremium = false;

    static PackTab of(const StickerPack &pack, const QList<Sticker> &stickers);     // those known so far

    bool operator==(const PackTab &) const = default;
};

using PackTabs = ValueRows<PackTab>;
