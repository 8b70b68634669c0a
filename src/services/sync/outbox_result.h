#pragma once

#include <QDateTime>
#include <QJsonObject>

#include <optional>

// How the sending of an outbox row ended.
struct OutboxResult
{
    QString status;                         // "done" or "failed"
    std::optional<QJsonObject> answer;      // of the service; none when it had done the operation before
    QString error;                          // null when done

    static OutboxResult done(std::optional<QJsonObject> answer = {});
    static OutboxResult failed(const QString &error);

    bool isDone() const { return error.isNull(); }
    std::optional<qint64> messageId() const;
    std::optional<QDateTime> messageCreatedAt() const;
    QJsonObject message() const;            // as the service holds it; empty when that isn't told
};
