#pragma once

#include "models/call.h"

struct PushMessage;

// What the socket and the pushes tell of calls.

struct CallStatusReport
{
    qint64 callId = 0;
    QString status;
};

std::optional<Call> callOfEvent(const QJsonObject &data);                   // "call.incoming"; logs what it can't read
std::optional<CallStatusReport> statusOfEvent(const QJsonObject &data);     // "call.status"; likewise
std::optional<Call> callOfPush(const PushMessage &push);                    // its callee is nobody
