#pragma once

#include "utils/uncaught_error.h"

#include <QJsonObject>
#include <QString>

#include <optional>
#include <stdexcept>

// A REST call that the service refused, or that could not be made. `message` is what the service said, which may be empty:
// some pages then have words of their own. what() always says something, as no words would look like success.
class ApiException : public std::runtime_error
{
public:
    ApiException(const QString &message, std::optional<int> status = {}, std::optional<QJsonObject> body = {})
        : std::runtime_error(message.isEmpty() ? "Server error" : message.toStdString()), message(message), status(status), body(std::move(body)) {}

    QString message;
    std::optional<int> status;
    std::optional<QJsonObject> body;
};

// The active account changed while the call was under way.
class AccountSwitchedException : public ApiException
{
public:
    AccountSwitchedException() : ApiException(QStringLiteral("Account switched")) {}
};

// The call got no answer, or one that can't be read (BadAnswer).
class TransportException : public NetworkFailure
{
public:
    enum Kind { TimedOut, Refused, Closed, HostNotFound, Tls, Cancelled, BadAnswer, Other };

    TransportException(Kind kind, const QString &message) : NetworkFailure(message.toStdString()), kind(kind) {}

    Kind kind;
};

// The file to send can't be read.
class UploadFileError : public std::runtime_error
{
public:
    explicit UploadFileError(const QString &reason) : std::runtime_error(reason.toStdString()) {}
};
