#pragma once

#include "providers/chat/messages/message_order.h"

#include <QSize>
#include <QtQml/qqmlregistration.h>

// A picture or a video in a message's bubble.
struct MediaTile
{
    Q_GADGET
    QML_VALUE_TYPE(mediaTile)
    Q_PROPERTY(qint64 messageId MEMBER messageId CONSTANT)
    Q_PROPERTY(bool isVideo READ isVideo CONSTANT)
    Q_PROPERTY(QString address READ address CONSTANT)               // of the picture or video itself
    Q_PROPERTY(QString url READ url CONSTANT)                       // of what is seen of it while it rests
    Q_PROPERTY(QString fallbackUrl READ fallbackUrl CONSTANT)
    Q_PROPERTY(QString cacheKey READ cacheKey CONSTANT)
    Q_PROPERTY(QString preview READ preview CONSTANT)               // a tiny picture in Base64
    Q_PROPERTY(QString localPath MEMBER localPath CONSTANT)
    Q_PROPERTY(QString label READ label CONSTANT)                   // of a video: how long and how large it is
    Q_PROPERTY(QString sizeText READ sizeText CONSTANT)             // null when nobody knows
    Q_PROPERTY(QSize shape READ shape CONSTANT)                     // in pixels, as the service tells it; may be empty
    Q_PROPERTY(bool moves READ moves CONSTANT)                      // a picture with several frames, perhaps
    Q_PROPERTY(bool isSelected MEMBER isSelected CONSTANT)

public:
    qint64 messageId = 0;
    Attachment file;
    QString localPath;                      // the picture on this machine; null without one
    bool isSelected = false;

    static MediaTile of(const Message &message, const Attachment &file);

    bool isVideo() const { return file.isVideo(); }
    QSize shape() const { return {int(file.width.value_or(0)), int(file.height.value_or(0))}; }
    bool moves() const { return !isVideo() && file.isGif(); }
    QString address() const { return file.path.isEmpty() ? QString() : file.fullUrl(); }
    QString url() const { return isVideo() ? file.thumbnailUrl() : file.fullUrl(); }
    QString fallbackUrl() const { return isVideo() || file.isGif() ? QString() : file.thumbnailUrl(); }
    QString cacheKey() const { return isVideo() ? file.thumbnailUrl() : file.cacheKey(); }
    QString preview() const { return file.blurHash.section(u',', -1); }
    QString label() const;
    QString sizeText() const;

    bool operator==(const MediaTile &) const = default;
};

// The pictures and videos that are drawn together.
struct MediaTiles
{
    Q_GADGET
    QML_VALUE_TYPE(mediaTiles)
    Q_PROPERTY(bool isAlbum MEMBER isAlbum CONSTANT)
    Q_PROPERTY(bool isAlone MEMBER isAlone CONSTANT)

public:
    QList<MediaTile> list;
    bool isAlbum = false;                   // arranged as a collage, not below each other
    bool isAlone = false;                   // nothing else is in the bubble: the time lies on them

    // One tile for each of the messages: those that the service has come first.
    static MediaTiles ofAlbum(const MessageList &messages, const QSet<qint64> &selected);

    bool operator==(const MediaTiles &) const = default;
};
