#pragma once

#include "models/message.h"

// How copies of one message are brought together: the service's counts, but it doesn't know everything.
namespace message_merge {

Attachment bareFile(const Attachment &attachment);          // without its blurred preview and its place on a map
Attachment withLocalFiles(const Attachment &attachment, const Attachment &local);       // bare, with what lies on this machine
// A file that the copy has no place for on this machine takes that of the file in the same position.
void keepLocalFiles(Message &copy, const Message &local);
// The service's entries over those of this device.
std::optional<QJsonObject> overlaidMeta(const std::optional<QJsonObject> &local,
                                        const std::optional<QJsonObject> &server);

}
