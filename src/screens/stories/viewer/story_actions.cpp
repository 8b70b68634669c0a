/*
 * Carries out what the user can do with a story and asks beforehand where needed. A question is a
 * coroutine: it pauses the playback, gets a fresh answer from nextAnswer, emits its signal and
 * waits until answer() or decline() resolves it. One question is open at a time, since the next
 * one ends the last as declined. m_life tells whether this object is still there and m_intents
 * whether the user has turned to something else; a coroutine that goes back to members after
 * waiting tests one of them first.
 */
#include "story_actions.h"

#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "providers/stories/stories_upload_provider.h"
#include "services/stories/stories_service.h"
#include "story_playback.h"
#include "story_requests.h"
#include "story_sequence.h"
#include "texts/interface_text.h"
#include "utils/background.h"

StoryActions::StoryActions(const StorySequence &sequence, StoryPlayback &playback, const StorySurroundings &around)
    : m_sequence(sequence), m_playback(playback), m_around(around)
{
    connect(&playback, &StoryPlayback::itemChanged, this, [this] {
        newIntent();
        const auto story = m_sequence.storyAt(m_playback.index());
        // Only for an own story whose media is there and whose count isn't known yet. A failed
        // preload stores no count, so it is tried again when the item next changes.
        if (m_sequence.reel().isOwn && m_playback.media() && story && !m_hiddenCounts.contains(story->id))
            inBackground(preloadHideList(story->id));
    });
}

StoryActions::~StoryActions()
{
    // Before decline(), so that a coroutine woken by it finds its life over and leaves the members
    // alone.
    m_life.next();
    decline();
}

// Makes the turns handed out earlier stale, which is how a running fetch of the hide list learns
// that nobody waits for it.
Turn StoryActions::newIntent()
{
    setFetching({});                                   // what it was for isn't asked any more
    return m_intents.next();
}

void StoryActions::setFetching(std::optional<std::shared_ptr<void>> pause)
{
    const bool wasFetching = isFetching();
    // The new pause is already held when the old one is let go here.
    m_fetching = std::move(pause);
    if (isFetching() != wasFetching)
        emit fetchingChanged();
}

Deferred<QVariant> StoryActions::nextAnswer()
{
    newIntent();
    // The new answer is in place before the old one is resolved. Whoever waited for the old one
    // gets no value and ends as if declined.
    std::exchange(m_answer, {}).resolve();
    return m_answer;
}

// Also tells the user, so it is meant for the start of a deed and not for a silent test.
bool StoryActions::isPublished(int index) const
{
    const bool hasId = m_sequence.idAt(index) > 0;
    if (!hasId)
        m_around.tell(fixedText<"storyNotUploadedYet">());
    return hasId;
}

// The menu

void StoryActions::prepareMenu()
{
    const auto group = m_around.providers.stories.feed.groupForUser(m_sequence.reel().authorUserId.value_or(0));
    newIntent();
    // Caption, hide list, saving and reporting all go by this index, so the menu has to be
    // prepared before they are called. remove() takes the current item instead.
    m_menuIndex = m_playback.index();
    m_isAuthorMuted = group && group->notificationsMuted;
    emit menuChanged();
}

QString StoryActions::hideLabel() const
{
    // An unknown count reads as 0 and gives the plain label; a count of 3 gives the other text
    // with " 3" behind it.
    const qsizetype count = m_hiddenCounts.value(m_sequence.idAt(m_menuIndex));
    return count > 0 ? fixedText<"shownStoryHiddenFrom">() + u' ' + QString::number(count) : fixedText<"hideShownStory">();
}

bool StoryActions::canMute() const
{
    return !m_sequence.reel().isOwn && m_sequence.reel().authorUserId;
}

void StoryActions::toggleMute()
{
    // Asks for the opposite of what prepareMenu read. The flag itself isn't changed here, but read
    // anew when the menu is next prepared. canMute also guards the dereference of the author.
    if (canMute())
        inBackground(story_requests::setAuthorMuted(m_around, *m_sequence.reel().authorUserId, !m_isAuthorMuted));
}

void StoryActions::save()
{
    inBackground(story_requests::saveToGallery(m_around, m_sequence.at(m_menuIndex)));
}

void StoryActions::editCaption()
{
    if (isPublished(m_menuIndex))
        inBackground(askForCaption(m_menuIndex));
}

QCoro::Task<> StoryActions::askForCaption(int index)
{
    const StorySurroundings around = m_around;
    const Turn life = m_life.current();
    // Kept by id, because after the wait the index may mean another item.
    const qint64 storyId = m_sequence.idAt(index);
    auto pause = m_playback.pause();
    const auto answer = nextAnswer();
    // A text that failed to be saved earlier is offered again in place of the present caption.
    emit captionAsked(m_refusedCaptions.value(storyId, m_sequence.captionAt(index)));
    const QVariant written = co_await answer;
    pause.reset();                                          // the service may take its time
    if (life.isCurrent())
        m_refusedCaptions.remove(storyId);                  // sent again, or given up
    // Declining gives an invalid value, while an emptied text is valid and goes on to be sent as
    // an empty caption.
    if (!written.isValid())
        co_return;
    const QString caption = written.toString().trimmed();
    const bool isSaved = co_await story_requests::changeCaption(around, storyId, caption);
    if (!isSaved && life.isCurrent())
        m_refusedCaptions.insert(storyId, caption);
}

void StoryActions::report()
{
    if (isPublished(m_menuIndex))
        inBackground(askToReport(m_sequence.idAt(m_menuIndex)));
}

QCoro::Task<> StoryActions::askToReport(qint64 storyId)
{
    const StorySurroundings around = m_around;
    const auto pause = m_playback.pause();
    const auto answer = nextAnswer();
    emit reportAsked();
    const QVariant isConfirmed = co_await answer;
    // Not awaited, so the pause ends with this coroutine and doesn't last until the service has
    // replied.
    if (isConfirmed.toBool())
        inBackground(story_requests::report(around, storyId));
}

// From whom it is hidden

QCoro::Task<> StoryActions::preloadHideList(qint64 storyId)
{
    const Turn life = m_life.current();
    try {
        const QList<User> users = co_await m_around.providers.stories.service.getStoryHiddenFrom(storyId);
        // The list may have been edited during the wait, and that newer count must not be
        // overwritten.
        if (!life.isCurrent() || m_hiddenCounts.contains(storyId))
            co_return;
        m_hiddenCounts.insert(storyId, users.size());
        emit menuChanged();
    } catch (const std::exception &error) {
        qInfo("[StoryViewer] preload per-story hide failed for %lld: %s", static_cast<long long>(storyId), error.what());
    }
}

void StoryActions::editHideList()
{
    if (isPublished(m_menuIndex))
        inBackground(askForHideList(m_sequence.idAt(m_menuIndex)));
}

QCoro::Task<> StoryActions::askForHideList(qint64 storyId)
{
    const StorySurroundings around = m_around;
    // newIntent clears the fetching state, so it has to run before setFetching below.
    const Turn life = m_life.current(), intent = newIntent();
    setFetching(m_playback.pause());
    QList<User> before;
    try {
        before = co_await around.providers.stories.service.getStoryHiddenFrom(storyId);
    } catch (const std::exception &error) {                 // an empty list would say that everybody sees it
        around.tellFailure(fixedText<"storyHideListUnknown">(), error);
        // If the user has moved on, the state was cleared already and may by now belong to another
        // fetch.
        if (intent.isCurrent())
            setFetching({});
        co_return;
    }
    if (!intent.isCurrent())
        co_return;

    // A second pause, because nextAnswer drops the one held for fetching; taken first, it keeps
    // the playback held without a break.
    auto pause = m_playback.pause();
    QVariantList offered;
    for (const User &user : std::as_const(before))
        offered.append(QVariant::fromValue(user));
    const auto answer = nextAnswer();
    emit hideListAsked(offered);
    const QVariant chosen = co_await answer;
    pause.reset();
    if (!chosen.isValid())
        co_return;

    QList<User> after;
    for (const QVariant &user : chosen.value<QVariantList>())
        after.append(user.value<User>());
    // Both lists are passed on, the one the service gave and the whole of the new choice.
    const bool isChanged = co_await story_requests::changeHideList(around, storyId, before, after);
    if (isChanged && life.isCurrent()) {
        m_hiddenCounts.insert(storyId, after.size());
        emit menuChanged();
    }
}

// Deleting

void StoryActions::remove()
{
    inBackground(askToRemove(m_playback.index()));
}

QCoro::Task<> StoryActions::askToRemove(int index)
{
    const Turn life = m_life.current();
    const auto pause = m_playback.pause();
    const auto answer = nextAnswer();
    emit removalAsked();
    const QVariant isConfirmed = co_await answer;
    // Tested before m_sequence is read again, which may have gone together with this object.
    if (!isConfirmed.toBool() || !life.isCurrent())
        co_return;
    const StorySurroundings around = m_around;
    const auto task = m_sequence.taskAt(index);
    if (const qint64 storyId = m_sequence.idAt(index); storyId > 0) {       // its upload may have ended under the question
        const bool isRemoved = co_await story_requests::remove(around, storyId);
        // A failed removal leaves the upload alone, and after a change of account the task must
        // not be withdrawn from the wrong one.
        if (!isRemoved || !around.isSameAccount())
            co_return;
    }
    if (task && !task->isDone())            // also when the feed has the story already: another attempt would bring it back
        inBackground(around.providers.stories.uploads.withdraw(task->id));
    if (life.isCurrent())
        emit removed();
}
