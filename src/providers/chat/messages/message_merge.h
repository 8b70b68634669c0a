#pragma once

#include "models/message.h"

// How copies of one message are brought together: the service's counts, but it doesn't know everything.
namespace message_merge {

Attachment bareFile(const Attachment &attachment);          // without its blurred preview and its place on a map
// Of what lies on this machine it takes what the first knows, else the second, and is bare then. Answers whether that is new.
bool takeLocalFiles(Attachment &file, const Attachment &first, const Attachment &second);
// Each file takes what it doesn't know of on this machine from the one in the same position.
void keepLocalFiles(Message &copy, const Message &local);
// The service's entries over those of this device.
std::optional<QJsonObject> overlaidMeta(const std::optional<QJsonObject> &local,
                                        const std::optional<QJsonObject> &server);

}
