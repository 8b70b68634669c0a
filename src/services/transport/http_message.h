#pragma once

#include "request_body.h"
#include "utils/clock.h"

#include <QJsonObject>
#include <QUrl>

#include <optional>

using Headers = QList<std::pair<QByteArray, QByteArray>>;

struct HttpRequest
{
    QByteArray verb;
    QUrl url;
    Headers headers;                                // of two with the same name the later one counts
    std::shared_ptr<RequestBody> body;              // none: the request may be repeated without harm
    milliseconds limit = std::chrono::seconds(30);  // for the whole exchange; 0 = none
};

struct HttpAnswer
{
    int status = 0;
    QByteArray body;

    bool isSuccess() const { return status >= 200 && status < 300; }
    std::optional<QJsonValue> json() const;         // undefined for an empty body; absent when it is no JSON
    std::optional<QJsonObject> object() const;      // absent unless the body is a JSON object
};

bool haveSameOrigin(const QUrl &one, const QUrl &other);        // scheme, host and port
