#pragma once

#include "models/sticker.h"

#include <QtQml/qqmlregistration.h>

// What the tile of a sticker shows.
struct StickerLook
{
    Q_GADGET
    QML_VALUE_TYPE(stickerLook)
    Q_PROPERTY(int kind MEMBER kind CONSTANT)
    Q_PROPERTY(QString url MEMBER url CONSTANT)
    Q_PROPERTY(QString emoji MEMBER emoji CONSTANT)
    Q_PROPERTY(bool isPremium MEMBER isPremium CONSTANT)

public:
    enum Kind {
        Picture,
        Animation,                          // a Lottie file
        Emoji                               // videos don't play there
    };

    int kind = Picture;
    QString url;
    QString emoji;                          // in place of what can't be shown; never empty
    bool isPremium = false;

    static StickerLook of(const Sticker &sticker);

    bool operator==(const StickerLook &) const = default;
};
