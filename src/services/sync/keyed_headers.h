#pragma once

#include "services/transport/api_service.h"

// The headers of a write that the service carries out once, however often it arrives with the same key.
inline Headers keyedHeaders(const QString &key, const QString &deviceId)
{
    Headers headers{{"Idempotency-Key", key.toUtf8()},
                    {"X-Kolta-Caps", "events,idempotency,seq,deltas"},
                    {"X-Kolta-Protocol-Version", "2"}};
    if (!deviceId.isNull())
        headers.append({"X-Kolta-Device-Id", deviceId.toUtf8()});
    return headers;
}
