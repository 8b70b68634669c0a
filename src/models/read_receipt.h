#pragma once

#include <QDateTime>
#include <QJsonObject>

#include <optional>

// One reader of a group message.
struct ReadReceipt
{
    qint64 userId = 0;
    QString userName;
    QString userAvatar;
    std::optional<QDateTime> readAt;

    static ReadReceipt fromJson(const QJsonObject &json);
    QJsonObject toJson() const;

    bool operator==(const ReadReceipt &) const = default;
};

// Who read a group message, in the order of the service.
struct ReadReceiptInfo
{
    QList<ReadReceipt> reads;
    int totalMembers = 0;
    int readCount = 0;

    static ReadReceiptInfo fromJson(const QJsonObject &json);
    QJsonObject toJson() const;

    bool operator==(const ReadReceiptInfo &) const = default;
};
