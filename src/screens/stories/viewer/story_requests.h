#pragma once

#include "models/user.h"
#include "story_reel.h"
#include "story_surroundings.h"

#include <QCoroTask>

// What the viewer's menu and buttons have the service or the machine do. Each tells the user how it went, and none fails.
namespace story_requests {

QCoro::Task<bool> changeCaption(StorySurroundings around, qint64 storyId, QString caption);
// Those who are new in the list first, then those who left it. The first refusal ends it, and answers false.
QCoro::Task<bool> changeHideList(StorySurroundings around, qint64 storyId, QList<User> before, QList<User> after);
QCoro::Task<> setAuthorMuted(StorySurroundings around, qint64 authorId, bool isMuted);
QCoro::Task<> report(StorySurroundings around, qint64 storyId);
QCoro::Task<> saveToGallery(StorySurroundings around, StoryItem item);
QCoro::Task<bool> remove(StorySurroundings around, qint64 storyId);

} // namespace story_requests
