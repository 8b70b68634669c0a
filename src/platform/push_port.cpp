#include "push_port.h"

std::optional<qint64> PushMessage::number(const QString &key) const
{
    bool isNumber = false;
    const qint64 read = data.value(key).toLongLong(&isNumber);
    return isNumber ? std::optional(read) : std::nullopt;
}
