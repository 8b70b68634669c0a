#pragma once

#include "world.h"

namespace standin {

// The records as they travel. A viewer of 0 stands for a whole channel: what differs between readers is left out.
QJsonObject userRecord(const World &world, const User &user, Id viewer = 0);
QJsonObject chatRecord(const World &world, const Chat &chat, Id viewer);
QJsonObject messageRecord(const World &world, const Message &message, Id viewer = 0);
QJsonArray reactionRecords(const World &world, const Message &message, Id viewer = 0);

int unreadCount(const Chat &chat, Id viewer);

}
