/*
 * Gathers what is written over a story into plain values for QML. StoryLook::of joins the author
 * from the feed, the story or its pending upload from the sequence, and the upload's state from
 * StoryUploadLook::of. A part that isn't there leaves its fields at their defaults, so any mix of
 * story and task gives a usable look.
 */
#include "story_look.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "story_people.h"
#include "story_sequence.h"
#include "texts/interface_text.h"
#include "utils/text_links.h"

StoryUploadLook StoryUploadLook::of(const StoryUploadTask &task)
{
    StoryUploadLook look;
    look.progress = std::clamp(task.progress, 0.0, 1.0);
    // At 0.996 the rounding gives 100, which is cut to 99.
    look.percent = std::min(99, qRound(100 * look.progress));
    look.isWaiting = task.status == StoryUploadStatus::pending;
    look.hasFailed = task.status == StoryUploadStatus::failed;
    look.isUnderWay = !look.hasFailed;
    switch (task.status) {
    case StoryUploadStatus::compressing: look.text = fixedText<"shownStoryCompressing">().arg(look.percent); break;
    case StoryUploadStatus::uploading: look.text = fixedText<"shownStoryUploading">().arg(look.percent); break;
    case StoryUploadStatus::pending: look.text = fixedText<"shownStoryWaits">(); break;
    case StoryUploadStatus::failed: look.text = fixedText<"shownStoryFailed">(); break;
    // Returns an untouched look, dropping the progress and flags set above, so a finished upload
    // shows nothing.
    case StoryUploadStatus::done: return {};
    }
    return look;
}

QString postedAgoLabel(const QDateTime &postedAt, const QDateTime &now)
{
    if (!postedAt.isValid())
        return {};
    // Whole minutes, rounded down: 59 min 59 s is 59 minutes, 150 minutes are 2 hours. A time
    // slightly ahead of this clock gives less than 1 and reads as just now.
    const qint64 minutes = postedAt.secsTo(now) / 60;
    if (minutes < 1)
        return fixedText<"storyPostedJustNow">();
    return minutes > 59 ? fixedText<"storyPostedHoursAgo">().arg(minutes / 60) : fixedText<"storyPostedMinutesAgo">().arg(minutes);
}

StoryLook StoryLook::of(const StorySequence &sequence, int index, SessionProviders &providers)
{
    StoryLook look;
    // Without a group in the feed hasAuthor stays false and name and picture stay empty.
    if (const auto group = providers.stories.feed.groupForUser(sequence.reel().authorUserId.value_or(0))) {
        const User &author = group->user;
        look.hasAuthor = true;
        look.authorName = providers.nicknames.displayName(author.id, author.name);
        look.authorAvatarUrl = story_people::avatarOf(providers.chat.list(), author.id, author.avatar);
    }
    if (const auto story = sequence.storyAt(index)) {
        look.postedAgo = postedAgoLabel(story->createdAt, Clock::current().now());
        look.isLiked = story->likedByMe;
    }
    // Comes after the story's own time, so that it replaces it while the item is pending.
    if (sequence.isPendingAt(index))
        look.postedAgo = fixedText<"shownStoryIsSent">();
    // An empty caption leaves no runs, which is what hasCaption goes by.
    if (const QString caption = sequence.captionAt(index); !caption.isEmpty())
        look.caption = withLinks(plainRuns(caption).first());
    if (const auto task = sequence.taskAt(index))
        look.upload = StoryUploadLook::of(*task);
    look.thumbnailUrl = sequence.at(index).thumbnailUrl;
    return look;
}
