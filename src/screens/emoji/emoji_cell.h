#pragma once

#include "models/custom_emoji.h"

#include <QtQml/qqmlregistration.h>

// One place in a choice of custom emoji.
struct EmojiCell
{
    Q_GADGET
    QML_VALUE_TYPE(emojiCell)
    Q_PROPERTY(EmojiStatus emoji MEMBER emoji CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)           // for those who can't see it
    Q_PROPERTY(bool clears MEMBER clears CONSTANT)          // takes the status away
    Q_PROPERTY(bool isWorn MEMBER isWorn CONSTANT)

public:
    EmojiStatus emoji;
    QString name;
    bool clears = false;
    bool isWorn = false;

    bool operator==(const EmojiCell &) const = default;
};
