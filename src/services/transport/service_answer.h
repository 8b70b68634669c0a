#pragma once

#include "http_message.h"

// Reading what the service answers to a call.
namespace serviceAnswer {

// The decoded JSON of a 2xx answer (undefined for an empty one). Throws ApiException for a refusal, and
// TransportException for a page that some proxy put in the answer's place.
QJsonValue accepted(const HttpAnswer &answer);

// The text of a refusal that is shown: "message", else "error", else `otherwise`.
QString refusalText(const HttpAnswer &answer, const QString &otherwise);

} // namespace serviceAnswer
