#pragma once

#include "models/message.h"

#include <QtQml/qqmlregistration.h>

// A document of a message, as people see it.
struct FileCard
{
    Q_GADGET
    QML_VALUE_TYPE(fileCard)
    Q_PROPERTY(qint64 id READ id CONSTANT)
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString size READ size CONSTANT)
    Q_PROPERTY(QString format READ format CONSTANT)
    Q_PROPERTY(qint64 messageId MEMBER messageId CONSTANT)
    Q_PROPERTY(bool hasFailed MEMBER hasFailed CONSTANT)

public:
    Attachment file;
    qint64 messageId = 0;
    bool hasFailed = false;                 // it was not sent

    qint64 id() const { return file.id; }
    QString name() const;
    QString size() const;                   // null when it is not known
    QString format() const;                 // "pdf"

    static bool isDocument(const Attachment &file) { return file.kind() == Attachment::File; }
    static FileCard of(const Attachment &file, const Message &message)
    {
        return {file, message.id, message.status == MessageStatus::failed};
    }

    bool operator==(const FileCard &) const = default;
};

// A picture of a message that can be chosen beside others.
struct PictureChoice
{
    Q_GADGET
    QML_VALUE_TYPE(pictureChoice)
    Q_PROPERTY(QUrl ownFile READ ownFile CONSTANT)
    Q_PROPERTY(QString url READ url CONSTANT)
    Q_PROPERTY(QString cacheKey READ cacheKey CONSTANT)

public:
    Attachment picture;

    QUrl ownFile() const;                   // empty unless it lies on this machine
    QString url() const;
    QString cacheKey() const;
};
