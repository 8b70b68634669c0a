#pragma once

#include "models/message.h"

#include <QtQml/qqmlregistration.h>

// The round video of a message, as its bubble shows it.
struct RoundVideo
{
    Q_GADGET
    QML_VALUE_TYPE(roundVideo)
    Q_PROPERTY(qint64 id READ id CONSTANT)
    Q_PROPERTY(QString thumbnailUrl READ thumbnailUrl CONSTANT)
    Q_PROPERTY(QString localThumbnail MEMBER localThumbnail CONSTANT)
    Q_PROPERTY(QString localFile MEMBER localFile CONSTANT)
    Q_PROPERTY(bool isAlone MEMBER isAlone CONSTANT)        // the time lies over it

public:
    Honeycomb record;
    QString localThumbnail;                 // on this machine, while the message is being sent
    QString localFile;                      // the same, of one's own
    bool isAlone = false;

    qint64 id() const { return record.id; }
    QString thumbnailUrl() const { return record.fullThumbnailUrl(); }

    static RoundVideo of(const Message &message, bool isMine, bool isAlone);

    bool operator==(const RoundVideo &) const = default;
};
