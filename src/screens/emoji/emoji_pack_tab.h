#pragma once

#include <QtQml/qqmlregistration.h>

// A pack in the strip above a choice of emoji.
struct EmojiPackTab
{
    Q_GADGET
    QML_VALUE_TYPE(emojiPackTab)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString previewUrl MEMBER previewUrl CONSTANT)

public:
    qint64 id = 0;
    QString name;
    QString previewUrl;
};
