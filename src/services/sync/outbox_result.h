#pragma once

#include <QDateTime>
#include <QJsonObject>

#include <exception>
#include <optional>

// How the sending of an outbox row ended.
struct OutboxResult
{
    QString status;                         // "done" or "failed"
    std::optional<QJsonObject> answer;      // of the service; none when it had done the operation before
    QString error;                          // null when done
    std::exception_ptr refusal;             // what the service said to it; none when it was given up here

    static OutboxResult done(std::optional<QJsonObject> answer = {});
    static OutboxResult failed(const QString &error, const std::exception_ptr &refusal = {});

    bool isDone() const { return error.isNull(); }
    std::optional<qint64> messageId() const;
    std::optional<QDateTime> messageCreatedAt() const;
    QJsonObject message() const;            // as the service holds it; empty when that isn't told
};
