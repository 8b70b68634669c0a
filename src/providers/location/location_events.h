#pragma once

#include "models/attachment.h"

class ChatProvider;
class LiveLocationProvider;

// What the service tells of a shared place, by the socket or its log: "started", "updated", "stopped", "destination",
// "checkpoint". The live state, the message and the chat's list of those who share follow.
void handleLocationEvent(LiveLocationProvider &live, ChatProvider &chats, const QString &kind, const QJsonObject &payload);

Attachment patchedLocation(Attachment location, const QString &kind, const QJsonObject &payload);
