#pragma once

#include "models/message.h"

#include <QtQml/qqmlregistration.h>

#include <chrono>

// How far an own message got, as its bubble shows it.
struct DeliveryStatus
{
    Q_GADGET
    QML_VALUE_TYPE(deliveryStatus)
    Q_PROPERTY(QString icon READ icon CONSTANT)
    Q_PROPERTY(bool isRead READ isRead CONSTANT)
    Q_PROPERTY(bool isFailed READ isFailed CONSTANT)
    Q_PROPERTY(bool canRetry MEMBER canRetry CONSTANT)

public:
    enum Sign { None, Failed, Read, Double, Clock, Check };

    Sign sign = None;
    bool canRetry = false;                          // it never reached the service

    QString icon() const;                           // "" without a sign
    bool isRead() const { return sign == Read; }
    bool isFailed() const { return sign == Failed; }

    // In a chat whose contact isn't accepted nobody sees what is read; groups tell no more than that it was sent.
    static DeliveryStatus of(const Message &message, bool isGroup, bool showsRead);

    bool operator==(const DeliveryStatus &) const = default;
};

// How long a text that is being sent still goes without the clock; none when it will get none, or has it.
std::optional<std::chrono::milliseconds> untilClock(const Message &message);
