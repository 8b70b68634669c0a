#pragma once

#include "models/story.h"
#include "models/user.h"

// The running stories of one author, as the feed has them.
struct StoryGroup
{
    User user;
    QList<Story> stories;                   // the oldest first
    bool hasUnviewed = false;
    bool isSelf = false;
    bool notificationsMuted = false;

    static StoryGroup fromJson(const QJsonObject &json);        // throws JsonError
    static QList<Story> sortChrono(QList<Story> stories);

    int firstUnviewedIndex() const;         // 0 when all were seen
    StoryGroup copyWith(bool notificationsMuted) const;

    bool operator==(const StoryGroup &) const = default;
};
