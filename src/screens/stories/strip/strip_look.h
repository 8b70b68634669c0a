#pragma once

#include "providers/stories/story_upload_task.h"
#include "screens/stories/viewer/story_reel.h"

#include <QtQml/qqmlregistration.h>

// What the own ring tells of the stories that are up and of those on their way.
struct OwnStoryRing
{
    Q_GADGET
    QML_VALUE_TYPE(ownStoryRing)
    Q_PROPERTY(int segments MEMBER segments CONSTANT)
    Q_PROPERTY(bool isActive MEMBER isActive CONSTANT)
    Q_PROPERTY(double progress MEMBER progress CONSTANT)
    Q_PROPERTY(bool hasFailed MEMBER hasFailed CONSTANT)
    Q_PROPERTY(QString failures MEMBER failures CONSTANT)

public:
    int segments = 0;
    bool isActive = false;                  // the first unfinished upload waits or runs
    double progress = 0;
    bool hasFailed = false;                 // or it has failed
    QString failures = {};                  // how many have in all: "1" to "9+"; empty = none

    static OwnStoryRing of(int storyCount, const QList<StoryUploadTask> &tasks);

    bool operator==(const OwnStoryRing &) const = default;
};

namespace strip_look {

constexpr qreal entryWidth = 88;

// Between that many entries in that width; none where they don't fit and have to scroll.
std::optional<qreal> gapBetween(int entries, qreal width);

QString bestLocalPath(const StoryUploadTask &task);         // null when its files are gone

// The own stories, from their files where these are still here, and then those on their way, with which it begins.
StoryReel ownReel(const QList<Story> &stories, const QList<StoryUploadTask> &tasks);

} // namespace strip_look
