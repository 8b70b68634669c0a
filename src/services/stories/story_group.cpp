/*
 * Reads an author's group of stories from JSON and keeps its stories in the order of time, on
 * which firstUnviewedIndex() builds.
 */
#include "story_group.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

StoryGroup StoryGroup::fromJson(const QJsonObject &json)
{
    if (!json["user"_L1].isObject() || !json["stories"_L1].isArray())
        throw JsonError(u"A group of stories lacks its author or its stories"_s);
    return {User::fromJson(json["user"_L1].toObject()), sortChrono(json::allRecords<Story>(json["stories"_L1])),
            json::isTrue(json["has_unviewed"_L1]), json::isTrue(json["is_self"_L1]), json::isTrue(json["notifications_muted"_L1])};
}

QList<Story> StoryGroup::sortChrono(QList<Story> stories)
{
    // The id decides between stories of the same moment; the sort isn't stable, so without it
    // their order could change from call to call.
    std::ranges::sort(stories, [](const Story &one, const Story &other) {
        return one.createdAt == other.createdAt ? one.id < other.id : one.createdAt < other.createdAt;
    });
    return stories;
}

int StoryGroup::firstUnviewedIndex() const
{
    const auto unviewed = std::ranges::find(stories, false, &Story::viewedByMe);
    // Seen, seen, unseen gives 2. An empty group gives 0 too, so check for stories before using
    // the index.
    return unviewed == stories.end() ? 0 : int(unviewed - stories.begin());
}

StoryGroup StoryGroup::copyWith(bool notificationsMuted) const
{
    return {user, stories, hasUnviewed, isSelf, notificationsMuted};
}
