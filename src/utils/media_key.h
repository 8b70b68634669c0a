#pragma once

#include <QString>

// By what the cache knows a picture that comes without a key. One of the service's keeps it when the service's address
// changes; what lies elsewhere, where anybody may choose the path, never passes for one of these.
QString mediaKeyOf(const QString &address);
