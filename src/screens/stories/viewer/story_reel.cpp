/*
 * Turns published stories into items to play, and tells from an item's address and type whether it
 * is remote and whether it is a picture.
 */
#include "story_reel.h"

using namespace Qt::StringLiterals;

StoryItem StoryItem::of(const Story &story)
{
    return {story.fullMediaUrl(), story.id, story.mediaType, story.fullThumbnailUrl(), story.caption};
}

bool StoryItem::isRemote() const
{
    return mediaUrl.startsWith("http://"_L1) || mediaUrl.startsWith("https://"_L1);
}

bool StoryItem::isImage() const
{
    // A given type outweighs the ending. Without one, a.JPG is a picture, and whatever has no
    // listed ending is a film.
    if (!mediaType.isEmpty())
        return mediaType == "image"_L1;
    static constexpr QLatin1StringView endings[]{".jpg"_L1, ".jpeg"_L1, ".png"_L1, ".heic"_L1, ".webp"_L1};
    return std::ranges::any_of(endings, [this](QLatin1StringView ending) { return mediaUrl.endsWith(ending, Qt::CaseInsensitive); });
}

QList<StoryItem> StoryReel::itemsOf(const QList<Story> &stories)
{
    QList<StoryItem> items;
    std::ranges::transform(stories, std::back_inserter(items), &StoryItem::of);
    return items;
}
