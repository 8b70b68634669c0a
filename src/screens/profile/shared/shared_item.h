#pragma once

#include "models/attachment.h"

#include <QtQml/qqmlregistration.h>

// Something that was shared in a chat, as its cell or its row shows it.
struct SharedItem
{
    Q_GADGET
    QML_VALUE_TYPE(sharedItem)
    Q_PROPERTY(qint64 id READ id CONSTANT)
    Q_PROPERTY(bool isVideo READ isVideo CONSTANT)
    Q_PROPERTY(QString pictureUrl READ pictureUrl CONSTANT)
    Q_PROPERTY(QString pictureKey READ pictureKey CONSTANT)
    Q_PROPERTY(QString length READ length CONSTANT)
    Q_PROPERTY(QString fileName READ fileName CONSTANT)
    Q_PROPERTY(QString fileIcon READ fileIcon CONSTANT)
    Q_PROPERTY(QString fileSize READ fileSize CONSTANT)
    Q_PROPERTY(QString soundName READ soundName CONSTANT)
    Q_PROPERTY(QString soundFacts READ soundFacts CONSTANT)

public:
    Attachment file;

    qint64 id() const { return file.id; }

    // In a grid
    bool isVideo() const { return file.isVideo(); }
    QString pictureUrl() const;             // null: there is nothing to show of it
    QString pictureKey() const;
    QString length() const { return file.formattedDuration(); }

    // Among the files
    QString fileName() const;
    QString fileIcon() const;
    QString fileSize() const;

    // Among the sounds
    QString soundName() const;
    QString soundFacts() const;             // how long and how large it is

    bool operator==(const SharedItem &) const = default;
};
