/*
 * Carries out single requests about a story or its author, each as a free coroutine that takes its
 * surroundings by value and keeps nothing between calls. After a wait the feed is touched only if
 * the account is still the same. A request that fails in the end doesn't throw at the caller: it
 * becomes a message to the user and, where there is a result, false.
 */
#include "story_requests.h"

#include "platform/photos/photo_library.h"
#include "platform/picture_file.h"
#include "providers/chat/chat_provider.h"
#include "providers/media/kept_files.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "providers/stories/stories_upload_provider.h"
#include "services/media/media_file_cache.h"
#include "services/stories/stories_service.h"
#include "services/transport/api_exception.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "texts/interface_text.h"
#include "utils/media_key.h"
#include "utils/time_text.h"
#include "utils/worker.h"

#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

// With users 1, 2, 3 and others 2, 3, 4 the result is 1. Called both ways round, it yields what
// was added to a list and what was taken away.
QList<qint64> idsOnlyIn(const QList<User> &users, const QList<User> &others)
{
    QList<qint64> ids;
    for (const User &user : users) {
        if (std::ranges::find(others, user.id, &User::id) == others.end())
            ids.append(user.id);
    }
    return ids;
}

QString reportRefusal(std::optional<int> status)
{
    // A failure without a status counts as 0 and gets the general text.
    switch (status.value_or(0)) {
    case 400: return fixedText<"reportedStoryIsOwn">();
    case 403: return fixedText<"reportedStoryIsClosed">();
    case 404: return fixedText<"reportedStoryIsGone">();
    default: return fixedText<"storyNotReported">();
    }
}

QCoro::Task<QString> fileOf(SessionProviders &providers, StoryItem item)        // null when it can't be had
{
    if (!item.isRemote())
        co_return QFile::exists(item.mediaUrl) ? item.mediaUrl : QString();
    MediaRequest request{.url = item.mediaUrl, .key = mediaKeyOf(item.mediaUrl), .isForView = true};
    // A film is asked for as media and with the headers of the API; a picture goes without either.
    if (!item.isImage()) {
        request.kind = DownloadKind::Media;
        request.headers = providers.api.mediaHeaders();
    }
    try {
        co_return co_await providers.media.getFile(request);
    } catch (const std::exception &error) {
        qInfo("[StoryViewer] nothing to save: %s", error.what());
    }
    co_return QString();
}

// The address is somebody else's text: no ending comes from it but that of a film.
QString endingOf(const StoryItem &item, const QString &path)
{
    if (!item.isImage()) {
        // Only the path is looked at, so clip.MOV?x=1 gives mov. An ending that isn't in the list,
        // such as exe, becomes mp4.
        const QString named = QUrl(item.mediaUrl).path().section(u'.', -1).toLower();
        return QStringList{u"mov"_s, u"m4v"_s, u"webm"_s}.contains(named) ? named : u"mp4"_s;
    }
    QFile file(path);
    // For a picture the first 32 bytes decide, not its name. A file that can't be opened or has no
    // known format is called jpg.
    const QByteArray format = file.open(QIODevice::ReadOnly) ? pictureFormat(file.read(32)) : QByteArray();
    return format.isNull() || format == "jpeg" ? u"jpg"_s : QString::fromLatin1(format);
}

// One that has gone already, elsewhere or by a call whose answer was lost, is deleted, too.
QCoro::Task<> removeSurely(StoriesService &service, qint64 storyId)
{
    // At most two rounds. If the answer to the first call is lost, the second may meet a 404,
    // which shows that the story is gone and counts as success.
    for (const bool isRepeated : {false, true}) {
        try {
            co_await service.remove(storyId);
            co_return;
        } catch (const std::exception &) {
            const std::exception_ptr failure = std::current_exception();
            const std::optional<int> refusal = refusalStatus(failure);
            if (refusal == 404)
                co_return;
            // A refusal with a status is final, as is a failure of which mayBeDone() says no. Only
            // when the first call may have been carried out unheard is it worth asking again.
            if (isRepeated || refusal || !mayBeDone(failure))
                throw;
        }
    }
}

} // namespace

QCoro::Task<bool> story_requests::changeCaption(StorySurroundings around, qint64 storyId, QString caption)
{
    try {
        const Story changed = co_await around.providers.stories.service.updateCaption(storyId, caption);
        // The wait may have spanned a change of account, and the story must not get into the feed
        // of another one.
        if (around.isSameAccount())
            around.providers.stories.feed.applyUpdated(changed);
        around.tell(fixedText<"storyCaptionChanged">());
        co_return true;
    } catch (const std::exception &error) {
        around.tellFailure(fixedText<"shownStoryNotSaved">(), error);
    }
    co_return false;
}

QCoro::Task<bool> story_requests::changeHideList(StorySurroundings around, qint64 storyId, QList<User> before, QList<User> after)
{
    StoriesService &service = around.providers.stories.service;
    const QList<qint64> added = idsOnlyIn(after, before);
    // From 1, 2 to 2, 3 the added list is 3 and the whole one 3, 1: user 3 is hidden from, user 1
    // sees the story again.
    const QList<qint64> changed = added + idsOnlyIn(before, after);
    try {
        // One request after the other, and the first failure ends the loop. What was changed
        // before it stays changed at the service, though the result is false.
        for (const qint64 userId : changed) {
            auto request = added.contains(userId) ? service.addStoryHiddenFrom(storyId, userId) : service.removeStoryHiddenFrom(storyId, userId);
            co_await request;
            // Asked after each request, so that the remaining ones aren't sent under another
            // account.
            if (!around.isSameAccount())
                co_return false;
        }
    } catch (const std::exception &error) {
        around.tellFailure(fixedText<"shownStoryNotSaved">(), error);
        co_return false;
    }
    around.tell(after.isEmpty() ? fixedText<"storyNowSeenByAll">() : fixedText<"storyNowHiddenFrom">().arg(after.size()));
    co_return true;
}

QCoro::Task<> story_requests::setAuthorMuted(StorySurroundings around, qint64 authorId, bool isMuted)
{
    Stories &stories = around.providers.stories;
    // Shown at once, before the turnstile and the request; a failure takes it back below.
    stories.feed.applyAuthorMuteChange(authorId, isMuted);
    try {
        const Turnstile::Pass place = co_await stories.mutes.enter();
        // The wait for a place may be long enough for the account to change, so this is asked
        // right before sending.
        if (!around.isSameAccount())
            co_return;
        auto request = isMuted ? stories.service.mutePushForAuthor(authorId) : stories.service.unmutePushForAuthor(authorId);
        co_await request;
        around.tell(isMuted ? fixedText<"storyAuthorMuted">() : fixedText<"storyAuthorUnmuted">());
    } catch (const std::exception &error) {
        // Sets the opposite of what was wished, and only in the feed of the account that wished
        // it.
        if (around.isSameAccount())
            stories.feed.applyAuthorMuteChange(authorId, !isMuted);
        around.tellFailure(fixedText<"storyLikeFailed">(), error);
    }
}

QCoro::Task<> story_requests::report(StorySurroundings around, qint64 storyId)
{
    try {
        co_await around.providers.stories.service.report(storyId);
        around.tell(fixedText<"storyReported">());
    } catch (const ApiException &refusal) {
        // The status chooses the text here; other failures have none and pass nullopt for the
        // general one.
        around.tellFailure(reportRefusal(refusal.status));
    } catch (const std::exception &) {
        around.tellFailure(reportRefusal(std::nullopt));
    }
}

QCoro::Task<> story_requests::saveToGallery(StorySurroundings around, StoryItem item)
{
    const QString folder = around.providers.photos.folderFor(item.isImage() ? PhotoAsset::Image : PhotoAsset::Video);
    // Taken before the download, so the name bears the time of asking. It ends with a dot, and the
    // ending is added once the file is there to be looked at.
    const QString name = u"story_%1."_s.arg(time_text::fileStamp(Clock::current().now()));
    const QString path = co_await fileOf(around.providers, item);
    if (path.isNull()) {
        around.tellFailure(fixedText<"shownStoryNotSaved">());
        co_return;
    }
    // Captures copies, as it is run by the worker; endingOf() reads the file, so that is done
    // there along with the copying.
    const auto copy = [folder, name, item, path] { kept_files::copyInto(folder, name + endingOf(item, path), path); };
    Worker disk(Worker::KeepingFiles);
    try {
        co_await disk.run(copy);
        around.tell(fixedText<"storySavedToGallery">());
    } catch (const std::exception &error) {
        around.tellFailure(fixedText<"shownStoryNotSaved">(), error);
    }
}

QCoro::Task<bool> story_requests::remove(StorySurroundings around, qint64 storyId)
{
    Stories &stories = around.providers.stories;
    try {
        co_await removeSurely(stories.service, storyId);
    } catch (const std::exception &error) {
        qInfo("[StoryViewer] delete(%lld) failed: %s", static_cast<long long>(storyId), error.what());
        around.tellFailure(fixedText<"storyNotDeleted">(), error);
        co_return false;
    }
    // Asked twice, because removing the upload is itself a wait. The result is true even after a
    // change of account, since the service has deleted the story by then.
    if (around.isSameAccount())
        co_await stories.uploads.removeByServerId(storyId);
    if (around.isSameAccount())
        stories.feed.applyDeleted(storyId, around.providers.chat.session().currentUserId.value_or(0));
    co_return true;
}
