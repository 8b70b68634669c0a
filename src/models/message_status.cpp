#include "message_status.h"

#include <algorithm>
#include <iterator>

static constexpr QStringView s_names[] = {u"sending", u"failed", u"sent", u"delivered", u"read"};

QString nameOf(MessageStatus status)
{
    return s_names[int(status)].toString();
}

MessageStatus messageStatusOf(QStringView name)
{
    const auto found = std::find(std::begin(s_names), std::end(s_names), name);
    return found == std::end(s_names) ? MessageStatus::sent : MessageStatus(found - std::begin(s_names));
}
