/*
 * Turns story actions into REST calls through ApiService, and the answers into records. Most calls
 * only hand a path to a helper that waits for the answer. upload() differs: it builds a multipart
 * form, sets a time limit by the file's size and judges the status itself, with refusalIn()
 * choosing the words of a refusal. Both lists of people a story is hidden from come through
 * usersAt().
 */
#include "stories_service.h"

#include "config/api_config.h"
#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"
#include "texts/interface_text.h"
#include "utils/debug_log_service.h"
#include "utils/short_text.h"

#include <QFileInfo>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

constexpr double megabyte = 1024 * 1024;

QString storyPath(qint64 storyId, const QString &rest = {})
{
    return u"/stories/%1"_s.arg(storyId) + rest;
}

MultipartForm formOf(const StoryUpload &story)
{
    MultipartForm form;
    form.addField(u"media_type"_s, story.mediaType);
    // An unknown duration and an empty caption are left out of the form rather than sent empty.
    if (story.durationMs)
        form.addField(u"duration_ms"_s, QString::number(*story.durationMs));
    if (!story.caption.isEmpty())
        form.addField(u"caption"_s, story.caption);
    // Each id gets a field numbered by its place: the ids 7 and 9 become hidden_from_user_ids[0]=7
    // and hidden_from_user_ids[1]=9.
    for (qsizetype place = 0; place < story.hiddenFromUserIds.size(); ++place)
        form.addField(u"hidden_from_user_ids[%1]"_s.arg(place), QString::number(story.hiddenFromUserIds[place]));
    form.addField(u"archive_in_profile"_s, story.archiveInProfile ? u"1"_s : u"0"_s);
    form.addField(u"idempotency_key"_s, story.idempotencyKey);
    form.addFile(u"file"_s, story.filePath);
    return form;
}

// A page from a proxy in between is no word of the service's: the upload is tried again.
QJsonObject objectIn(const HttpAnswer &answer)
{
    const std::optional<QJsonObject> object = answer.object();
    if (!object)
        throw TransportException(TransportException::BadAnswer, u"The answer (%1) is no JSON object"_s.arg(answer.status));
    return *object;
}

// Builds the exception for an answer that was no success; the caller throws it. A body that is
// neither empty nor a JSON object throws TransportException from in here instead, whatever the
// status.
ApiException refusalIn(const HttpAnswer &answer)
{
    // A refusal without a body is still a refusal: the empty object makes the fixed texts below
    // apply.
    const QJsonObject body = answer.body.isEmpty() ? QJsonObject() : objectIn(answer);
    const auto said = [&body](std::initializer_list<const char *> keys, const QString &otherwise) {
        const QString text = json::filledText(json::firstOf(body, keys));
        return text.isNull() ? otherwise : text;
    };
    switch (answer.status) {
    case 401: return {u"Unauthorized"_s, 401};
    case 429: return {said({"error"}, fixedText<"storyLimitReached">()), 429};
    case 413: return {said({"error"}, fixedText<"storyFileTooLarge">()), 413};
    default: return {said({"message", "error"}, fixedText<"storyNotUploaded">()), answer.status};
    }
}

} // namespace

QCoro::Task<QList<StoryGroup>> StoriesService::getFeed()
{
    const QJsonObject answer = co_await objectOf(m_api.get(u"/stories/feed?limit=50"_s));
    co_return json::allRecords<StoryGroup>(answer["groups"_L1]);
}

// Sorted here, so the order in which the service lists the stories doesn't matter.
QCoro::Task<QList<Story>> StoriesService::getUserStories(qint64 userId)
{
    const QJsonObject answer = co_await objectOf(m_api.get(u"/stories/user/%1"_s.arg(userId)));
    co_return StoryGroup::sortChrono(json::allRecords<Story>(answer["stories"_L1]));
}

// doneWithAttempt() keeps the promise never to fail; like() and its neighbours use doneWith() and
// let a failure through to the caller.
QCoro::Task<> StoriesService::markViewed(qint64 storyId)
{
    return doneWithAttempt(m_api.post(storyPath(storyId, u"/view"_s)), u"story view"_s);
}

QCoro::Task<> StoriesService::like(qint64 storyId)
{
    return doneWith(m_api.post(storyPath(storyId, u"/like"_s)));
}

QCoro::Task<> StoriesService::unlike(qint64 storyId)
{
    return doneWith(m_api.remove(storyPath(storyId, u"/like"_s)));
}

QCoro::Task<> StoriesService::report(qint64 storyId)
{
    return doneWith(m_api.post(storyPath(storyId, u"/report"_s)));
}

std::chrono::seconds StoriesService::uploadLimit(qint64 bytes)
{
    // One minute for each 10 MB on top of two minutes, kept between 120 and 600 s: 25 MB give 150
    // + 120 = 270 s, and from 80 MB on the limit stays at 600 s.
    return std::clamp(std::chrono::seconds(qRound64(double(bytes) / (10 * megabyte) * 60)) + 120s, 120s, 600s);
}

QCoro::Task<Story> StoriesService::upload(StoryUpload story, std::function<void(double)> onProgress)
{
    // Without a token nothing is sent. The code is the one refusalIn() gives for a 401 answer, so
    // callers can treat both alike.
    if (m_api.cachedToken().isEmpty())
        throw ApiException(u"Not authenticated"_s, 401);
    // A file that doesn't exist has the size 0 here, which leads to the shortest limit.
    const qint64 size = QFileInfo(story.filePath).size();
    const std::chrono::seconds limit = uploadLimit(size);
    DebugLogService::upload(u"STORY POST → %1/stories size=%2MB timeout=%3s"_s.arg(ApiConfig::current().baseUrl)
                                .arg(double(size) / megabyte, 0, 'f', 2).arg(limit.count()));
    const MultipartForm form = formOf(story);
    const HttpAnswer answer = co_await m_api.postForm(u"/stories"_s, form, limit, onProgress);
    const QString body = QString::fromUtf8(answer.body);
    DebugLogService::upload(u"STORY POST status=%1 (waiting body…)"_s.arg(answer.status));
    DebugLogService::upload(u"STORY POST body=%1B"_s.arg(body.size()));
    // A success whose body is no JSON object throws as well, although the story may exist by then.
    // A second try must carry the same idempotency key, or it could make a second story.
    if (answer.isSuccess())
        co_return Story::fromJson(objectIn(answer));
    DebugLogService::error(u"STORY POST FAIL %1: "_s.arg(answer.status) + shortened(body, 200));
    throw refusalIn(answer);
}

QCoro::Task<> StoriesService::remove(qint64 storyId)
{
    return doneWith(m_api.remove(storyPath(storyId)));
}

QCoro::Task<Story> StoriesService::updateCaption(qint64 storyId, QString caption)
{
    return recordOf<Story>(m_api.patch(storyPath(storyId), QJsonObject{{"caption", caption}}));
}

QCoro::Task<QList<QJsonObject>> StoriesService::getViewers(qint64 storyId)
{
    // The viewers stay plain JSON objects, and an answer without such a list counts as no viewers.
    const QJsonValue answer = co_await m_api.get(storyPath(storyId, u"/viewers"_s));
    co_return json::objects(json::listIn(answer, {"viewers"}).value_or(QJsonArray()));
}

QCoro::Task<> StoriesService::mutePushForAuthor(qint64 userId)
{
    return doneWith(m_api.post(u"/stories/mute/%1"_s.arg(userId)));
}

QCoro::Task<> StoriesService::unmutePushForAuthor(qint64 userId)
{
    return doneWith(m_api.remove(u"/stories/mute/%1"_s.arg(userId)));
}

QCoro::Task<std::optional<bool>> StoriesService::getStoryPushEnabled()
{
    try {
        const QJsonObject answer = co_await objectOf(m_api.get(u"/stories/push"_s));
        const QJsonValue enabled = answer["enabled"_L1];
        // Takes true and false as well as numbers, where 0 means off and 1 means on. Anything
        // else, such as a text or a missing field, ends as nullopt, just like a failed call.
        if (enabled.isBool() || enabled.isDouble())
            co_return enabled.isBool() ? enabled.toBool() : enabled.toDouble() != 0;
    } catch (const std::exception &failure) {
        DebugLogService::api(u"story pushes unknown: "_s + QString::fromUtf8(failure.what()));
    }
    co_return std::nullopt;
}

QCoro::Task<> StoriesService::setStoryPushEnabled(bool enabled)
{
    return doneWith(m_api.patch(u"/stories/push"_s, QJsonObject{{"enabled", enabled}}));
}

QCoro::Task<QList<User>> StoriesService::getHiddenFrom()
{
    return usersAt(u"/stories/hidden-from"_s);
}

QCoro::Task<> StoriesService::addHiddenFrom(qint64 userId)
{
    return doneWith(m_api.post(u"/stories/hidden-from"_s, QJsonObject{{"user_id", userId}}));
}

QCoro::Task<> StoriesService::removeHiddenFrom(qint64 userId)
{
    return doneWith(m_api.remove(u"/stories/hidden-from/%1"_s.arg(userId)));
}

QCoro::Task<QList<User>> StoriesService::getStoryHiddenFrom(qint64 storyId)
{
    return usersAt(storyPath(storyId, u"/hidden-from"_s));
}

QCoro::Task<> StoriesService::addStoryHiddenFrom(qint64 storyId, qint64 userId)
{
    return doneWith(m_api.post(storyPath(storyId, u"/hidden-from"_s), QJsonObject{{"user_id", userId}}));
}

QCoro::Task<> StoriesService::removeStoryHiddenFrom(qint64 storyId, qint64 userId)
{
    return doneWith(m_api.remove(storyPath(storyId, u"/hidden-from/%1"_s.arg(userId))));
}

// Reads the people under "users"; when that field is missing or no array, the list is empty.
QCoro::Task<QList<User>> StoriesService::usersAt(QString path)
{
    const QJsonObject answer = co_await objectOf(m_api.get(path));
    QList<User> users;
    for (QJsonObject entry : json::objects(answer["users"_L1].toArray())) {
        // An entry may name its picture avatar_url instead; it is put under avatar before
        // User::fromJson() reads the entry. With neither field present nothing is added, as Qt
        // doesn't insert an undefined value.
        if (!json::has(entry, "avatar"))
            entry.insert("avatar"_L1, entry.value("avatar_url"_L1));
        users.append(User::fromJson(entry));
    }
    co_return users;
}
