#pragma once

#include "models/story.h"

// One thing that the viewer plays: a published story, or an own one that is still on its way.
struct StoryItem
{
    QString mediaUrl;                       // a whole address, or a file of this machine
    qint64 storyId = 0;                     // 0 as long as the service hasn't got it
    QString mediaType = {};                 // "image", "video"; empty = as the name ends
    QString thumbnailUrl = {};
    QString caption = {};
    QString taskId = {};                    // of its upload; empty = whichever has this file
    int startMs = 0;                        // of a film that is yet to be cut
    int endMs = 0;                          // 0 = all of it

    static StoryItem of(const Story &story);

    bool isRemote() const;
    bool isImage() const;

    bool operator==(const StoryItem &) const = default;
};

// What the viewer is opened with: the stories of one author, in the order in which they play.
struct StoryReel
{
    QList<StoryItem> items;
    int initialIndex = 0;
    bool isOwn = false;
    std::optional<qint64> authorUserId = {};        // without it nobody is named above the stories

    static QList<StoryItem> itemsOf(const QList<Story> &stories);
};
