#pragma once

#include "providers/chat/messages/message_order.h"

#include <QtQml/qqmlregistration.h>

// All files that a message shows: those of its album, when it stands for one.
QList<Attachment> filesOf(const Message &message, const MessageList &album);

// A document of a message, as people see it.
struct FileCard
{
    Q_GADGET
    QML_VALUE_TYPE(fileCard)
    Q_PROPERTY(qint64 id READ id CONSTANT)
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString givenName READ givenName CONSTANT)
    Q_PROPERTY(QString size READ size CONSTANT)
    Q_PROPERTY(QString exactSize READ exactSize CONSTANT)
    Q_PROPERTY(QString dimensions READ dimensions CONSTANT)
    Q_PROPERTY(QString format READ format CONSTANT)
    Q_PROPERTY(bool isPicture READ isPicture CONSTANT)
    Q_PROPERTY(QString pictureUrl READ pictureUrl CONSTANT)
    Q_PROPERTY(QString pictureKey READ pictureKey CONSTANT)
    Q_PROPERTY(QString ownPicture MEMBER ownPicture CONSTANT)
    Q_PROPERTY(qint64 messageId MEMBER messageId CONSTANT)
    Q_PROPERTY(bool hasFailed MEMBER hasFailed CONSTANT)

public:
    Attachment file;
    qint64 messageId = 0;
    bool hasFailed = false;                 // it was not sent
    QString ownPicture;                     // its path, while a picture lies on this machine

    qint64 id() const { return file.id; }
    QString name() const;                   // always one that a file can have
    QString givenName() const { return file.filename.isEmpty() ? QString() : name(); }
    QString size() const;                   // null when it is not known; "2 KB"
    QString exactSize() const;              // "1.5 KB"
    QString dimensions() const;             // of a picture: "300 × 200"
    QString format() const;                 // "pdf"
    bool isPicture() const;                 // that was sent as a file
    QString pictureUrl() const;             // what can be seen of it; null when nothing can
    QString pictureKey() const;

    static bool isDocument(const Attachment &file) { return file.kind() == Attachment::File; }
    static FileCard of(const Attachment &file, const Message &message);

    bool operator==(const FileCard &) const = default;
};

// A picture of a message that can be chosen beside others.
struct PictureChoice
{
    Q_GADGET
    QML_VALUE_TYPE(pictureChoice)
    Q_PROPERTY(QString ownFile READ ownFile CONSTANT)
    Q_PROPERTY(QString url READ url CONSTANT)
    Q_PROPERTY(QString cacheKey READ cacheKey CONSTANT)

public:
    Attachment picture;

    QString ownFile() const;                // its path; null unless it is here, as it was sent
    QString url() const;
    QString cacheKey() const;
};
