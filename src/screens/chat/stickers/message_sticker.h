#pragma once

#include "models/message.h"

#include <QSizeF>
#include <QtQml/qqmlregistration.h>

// The sticker of a message, as its bubble shows it.
struct MessageSticker
{
    Q_GADGET
    QML_VALUE_TYPE(messageSticker)
    Q_PROPERTY(int kind MEMBER kind CONSTANT)
    Q_PROPERTY(QString url MEMBER url CONSTANT)
    Q_PROPERTY(QString localPath MEMBER localPath CONSTANT)
    Q_PROPERTY(QSizeF size MEMBER size CONSTANT)

public:
    enum Kind {
        Hidden,                             // from a pack for adults, or there is none
        Animation,                          // a Lottie file
        Picture,
        File,                               // a picture that was sent as a sticker; there is no pack to it
        Missing
    };

    int kind = Hidden;
    QString url;
    QString localPath;                      // the same on this machine; "" = it isn't there
    QSizeF size{150, 150};

    static MessageSticker of(const Message &message);

    bool operator==(const MessageSticker &) const = default;
};
