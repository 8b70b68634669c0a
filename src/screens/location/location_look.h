#pragma once

#include "models/live_location.h"

#include <QtQml/qqmlregistration.h>

// What a message's map card shows.
struct LocationLook
{
    Q_GADGET
    QML_VALUE_TYPE(locationLook)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString subtitle MEMBER subtitle CONSTANT)
    Q_PROPERTY(bool isLive MEMBER isLive CONSTANT)
    Q_PROPERTY(bool isLiveNow MEMBER isLiveNow CONSTANT)
    Q_PROPERTY(QString remaining MEMBER remaining CONSTANT)
    Q_PROPERTY(double remainingShare MEMBER remainingShare CONSTANT)
    Q_PROPERTY(QString mapUrl MEMBER mapUrl CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString senderName MEMBER senderName CONSTANT)

public:
    QString title;
    QString subtitle;
    bool isLive = false;                                    // or was; else a place that was sent once
    bool isLiveNow = false;
    QString remaining;
    double remainingShare = 0;
    QString mapUrl;
    QString mapKey;                                         // while it stays, the picture isn't fetched again
    QString avatarUrl;
    QString senderName;

    // What the live state lacks comes from the attachment.
    static LocationLook of(const Attachment &file, const std::optional<LiveLocation> &live, qreal width);

    bool operator==(const LocationLook &) const = default;
};
