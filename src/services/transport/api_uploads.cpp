/*
 * Builds multipart forms, sends them through HttpClient and turns the answers into JSON or
 * exceptions. Calls for the active account first take a Caller from the session and hand its turn
 * to answerFor() or check it themselves, so that a switch meanwhile surfaces as
 * AccountSwitchedException. uploadMedia() and uploadHoneycomb() share postMessage(), and
 * uploadProfilePhoto() goes through postForm(). uploadMediaForAccount() takes its headers from a
 * given scope instead, and sendStored() sends no file but a JSON call that names a stored one.
 */
#include "api_uploads.h"

#include "config/api_config.h"
#include "service_answer.h"
#include "texts/interface_text.h"
#include "utils/json.h"

using namespace std::chrono_literals;

namespace {

// What a message with a file says besides the file.
QJsonObject messageFields(const MediaUpload &upload)
{
    // Empty values are left out altogether. Both the form of a new file and the JSON body of
    // sendStored() are made from these fields.
    QJsonObject fields;
    if (!upload.text.isEmpty())
        fields.insert("text", upload.text);
    if (!upload.customEmoji.isEmpty())
        fields.insert("custom_emoji", upload.customEmoji);
    // "voice" becomes is_voice = true without a type; another type, such as "video", is sent as it
    // stands.
    if (upload.type == "voice")
        fields.insert("is_voice", true);
    else if (!upload.type.isEmpty())
        fields.insert("type", upload.type);
    if (!upload.mediaGroupId.isEmpty())
        fields.insert("media_group_id", upload.mediaGroupId);
    if (upload.replyToId)
        fields.insert("reply_to_id", *upload.replyToId);
    return fields;
}

MultipartForm mediaForm(const MediaUpload &upload)
{
    MultipartForm form;
    const QJsonObject fields = messageFields(upload);
    // A form carries only text: strings go in without JSON quotes, other values as compact JSON,
    // so a reply to 42 becomes the text 42.
    for (auto field = fields.begin(); field != fields.end(); ++field)
        form.addField(field.key(), field->isString() ? field->toString() : QString::fromUtf8(json::compact(*field)));
    // Both or neither: 1280 x 0 sends no size at all.
    if (upload.width > 0 && upload.height > 0) {
        form.addField("width", QString::number(upload.width));
        form.addField("height", QString::number(upload.height));
    }
    form.addFile("file", upload.filePath, upload.filename);
    return form;
}

QString mediaPath(qint64 chatId)
{
    return QStringLiteral("/chats/%1/media").arg(chatId);
}

Headers keyHeader(const QString &idempotencyKey)
{
    return idempotencyKey.isEmpty() ? Headers() : Headers{{"Idempotency-Key", idempotencyKey.toUtf8()}};
}

HttpRequest formRequest(const QString &path, MultipartForm form, const Headers &headers, milliseconds limit)
{
    return {"POST", QUrl(ApiConfig::current().baseUrl + path),
            Headers{{"Accept", "application/json"}, {"Content-Type", form.contentType()}} + headers, form.close(), limit};
}

} // namespace

QCoro::Task<QJsonObject> ApiUploads::uploadMedia(MediaUpload upload, Progress progress,
                                                 std::shared_ptr<UploadClient> client)
{
    const Refusals refusals{interfaceText<"storageLimitExceeded">(Language::Russian), fixedText<"couldNotUpload">()};
    co_return co_await postMessage(mediaPath(upload.chatId), mediaForm(upload), upload.idempotencyKey, refusals,
                                   progress, client);
}

QCoro::Task<QJsonObject> ApiUploads::uploadHoneycomb(HoneycombUpload upload, Progress progress,
                                                     std::shared_ptr<UploadClient> client)
{
    // Runs on every way out, exceptions included. The copied pointer keeps the client alive until
    // then.
    const auto closing = qScopeGuard([client] {
        if (client)
            client->close();
    });
    const Refusals refusals{QStringLiteral("Storage limit exceeded"), QStringLiteral("Honeycomb upload error")};
    MultipartForm form;
    form.addField("chat_id", QString::number(upload.chatId));
    form.addField("duration", QString::number(upload.duration));
    form.addFile("video", upload.videoPath);
    form.addFile("thumbnail", upload.thumbnailPath);
    co_return co_await postMessage("/messages/honeycomb", form, upload.idempotencyKey, refusals, progress, client);
}

QCoro::Task<QJsonObject> ApiUploads::postMessage(QString path, MultipartForm form, QString idempotencyKey,
                                                 Refusals refusals, Progress progress,
                                                 std::shared_ptr<UploadClient> client)
{
    // The caller comes first, so that the turn covers the wait for the device id as well as the
    // upload.
    const ApiSession::Caller caller = co_await m_session.caller();
    if (caller.token.isEmpty())
        throw ApiException("Not authenticated");
    const Headers device = co_await m_session.deviceHeader();
    // answerFor() looks at the turn only once the exchange is over. Without this check, a switch
    // during the wait for the device id would still send the whole file.
    if (!caller.account.isCurrent())
        throw AccountSwitchedException();

    const Headers headers = ApiSession::bearer(caller.token) + keyHeader(idempotencyKey) + device;
    const HttpAnswer answer = co_await answerFor(
        caller.account, m_http.upload(formRequest(path, form, headers, 0ms), progress, client, true));
    const auto body = answer.object();
    if (answer.isSuccess() && body)
        co_return *body;
    // A success whose body is no JSON object is useless to the caller, so it is reported as 502
    // whatever the real status was.
    if (answer.isSuccess())
        throw ApiException("upload: bad response", 502);
    if (answer.status == 401) {
        // This only starts the check of the session, if one is due; the upload itself fails with
        // 401 in any case.
        m_session.refused(caller.token);
        throw ApiException("Unauthorized", 401);
    }
    if (answer.status == 413) {
        // The service's own "error" text goes first; without one, the caller's storageFull text is
        // shown.
        const QString text = json::text(body.value_or(QJsonObject()).value("error"));
        throw ApiException(text.isNull() ? refusals.storageFull : text, 413, body);
    }
    throw ApiException(serviceAnswer::refusalText(answer, refusals.other), answer.status, body);
}

QCoro::Task<QJsonObject> ApiUploads::sendStored(MediaUpload upload, qint64 storedFileId)
{
    // The token isn't used here: the caller only supplies the turn that shows a switch during the
    // wait for the device id.
    const ApiSession::Caller caller = co_await m_session.caller();
    const Headers device = co_await m_session.deviceHeader();
    if (!caller.account.isCurrent())
        throw AccountSwitchedException();
    QJsonObject body = messageFields(upload);
    body.insert("stored_file_id", storedFileId);
    const Headers headers = keyHeader(upload.idempotencyKey) + device;
    const QJsonValue answer = co_await m_calls.call("POST", mediaPath(upload.chatId), body, headers);
    // An answer that is no object becomes an empty one, not an error.
    co_return answer.toObject();
}

QCoro::Task<QJsonObject> ApiUploads::uploadMediaForAccount(AccountScope scope, MediaUpload upload)
{
    // Fails before anything is sent when this account has no token.
    const Headers account = co_await m_session.headersOf(scope);
    const Headers device = co_await m_session.deviceHeaderOf(scope);
    const Headers headers = account + keyHeader(upload.idempotencyKey) + device;
    // No answerFor() here: the headers belong to the given scope, so the answer stays valid when
    // another account becomes active during the upload. Nor is a 401 passed to refused(), which
    // judges only the active account's token.
    const HttpAnswer answer =
        co_await m_http.upload(formRequest(mediaPath(upload.chatId), mediaForm(upload), headers, 180s));
    if (!answer.isSuccess())
        throw ApiException("upload failed", answer.status, answer.object());
    if (const auto body = answer.object())
        co_return *body;
    throw ApiException("upload: bad response", 502);
}

QCoro::Task<QJsonValue> ApiUploads::uploadFile(QString path, QString filePath)
{
    const ApiSession::Caller caller = co_await m_session.caller();
    MultipartForm form;
    // The field is named "avatar" whatever the path. Without a token the request goes out with no
    // Authorization header.
    form.addFile("avatar", filePath);
    const HttpAnswer answer =
        co_await answerFor(caller.account, m_http.upload(formRequest(path, form, ApiSession::bearer(caller.token), 0ms)));
    // Told first, so that the check of the session starts whatever accepted() makes of the answer.
    if (answer.status == 401)
        m_session.refused(caller.token);
    co_return serviceAnswer::accepted(answer);
}

QCoro::Task<QJsonObject> ApiUploads::uploadProfilePhoto(QString filePath)
{
    MultipartForm form;
    form.addFile("photo", filePath);
    const HttpAnswer answer = co_await postForm("/user/photos", form, 60s, {}, {});
    // Only these two count as success; even a 204 would end in the exception below.
    if (answer.status == 200 || answer.status == 201)
        co_return serviceAnswer::accepted(answer).toObject();
    // Only a fallback: a "message" in the answer takes precedence over both texts.
    const QString otherwise = answer.status == 422 ? fixedText<"tooManyPhotos">() : QStringLiteral("Upload failed");
    const QString text = json::text(answer.object().value_or(QJsonObject()).value("message"));
    throw ApiException(text.isNull() ? otherwise : text, answer.status, answer.object());
}

QCoro::Task<HttpAnswer> ApiUploads::postForm(QString path, MultipartForm form, milliseconds limit, Progress progress,
                                             std::shared_ptr<UploadClient> client)
{
    const ApiSession::Caller caller = co_await m_session.caller();
    if (caller.token.isEmpty())
        throw ApiException("Not authenticated");
    // The answer is returned with whatever status it has; judging it is left to whoever called.
    co_return co_await answerFor(
        caller.account, m_http.upload(formRequest(path, form, ApiSession::bearer(caller.token), limit), progress, client));
}
