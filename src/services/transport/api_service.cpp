/*
 * Gives the program one object for its REST traffic. The constructor wires the parts together, and
 * most methods only choose verb, path, body and time limit before they pass the work to the part
 * for calls, uploads or the session. A few handle failures themselves, where a missing answer is
 * no reason to disturb the caller. Successful calls also feed the answering() signal, at
 * intervals, and askLater() hangs on that signal to repeat what was refused for now.
 */
#include "api_service.h"

#include "api_calls.h"
#include "api_uploads.h"
#include "call_answers.h"
#include "config/api_config.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

using namespace std::chrono_literals;

static constexpr milliseconds questionInterval = 30s;       // as long as between a socket's pings

// The parts are built in the order of their declaration in the class, as each takes references to
// earlier ones. They are destroyed in reverse, so moving a member in the header can break both.
ApiService::ApiService(SecureStore &secrets, const AccountRegistry &accounts, DeviceIdentity &device, QObject *parent)
    : QObject(parent)
    , m_http(std::make_unique<HttpClient>(this))
    , m_session(std::make_unique<ApiSession>(secrets, accounts, device, *m_http))
    , m_calls(std::make_unique<ApiCalls>(*m_session, *m_http))
    , m_uploads(std::make_unique<ApiUploads>(*m_session, *m_http, *m_calls))
{
    m_session->onEnded = [this] { emit sessionEnded(); };
    // Hears each answering(), also one that the socket caused, so that a signal from there puts
    // off the next one from a call.
    connect(this, &ApiService::answering, this, [this] { m_answeringAt = Clock::current().elapsed(); });
    m_calls->onSuccess = [this] {
        // After a signal at 80 s, a success at 100 s stays silent and one at 110 s emits again.
        // Without the interval each successful call would wake everything that waits in
        // askLater().
        if (Clock::current().elapsed() - m_answeringAt >= questionInterval)
            emit answering();
    };
}

// Defined here because the header only declares the parts, and unique_ptr needs their complete
// types to delete them.
ApiService::~ApiService() = default;

// Not a coroutine: it hands on the task of call(), which takes its parameters by value and so
// keeps no reference to the caller's. The other verbs below do the same.
QCoro::Task<QJsonValue> ApiService::get(QString path, Headers headers)
{
    return m_calls->call("GET", path, QJsonValue::Undefined, headers);
}

// Of the five verbs only this one lets the caller choose the limit; the others run with the
// default of call(), 30 seconds.
QCoro::Task<QJsonValue> ApiService::post(QString path, QJsonValue body, Headers headers, milliseconds limit)
{
    return m_calls->call("POST", path, body, headers, limit);
}

QCoro::Task<QJsonValue> ApiService::put(QString path, QJsonValue body)
{
    return m_calls->call("PUT", path, body);
}

QCoro::Task<QJsonValue> ApiService::patch(QString path, QJsonValue body, Headers headers)
{
    return m_calls->call("PATCH", path, body, headers);
}

QCoro::Task<QJsonValue> ApiService::remove(QString path, Headers headers)
{
    return m_calls->call("DELETE", path, QJsonValue::Undefined, headers);
}

QCoro::Task<QJsonValue> ApiService::postFromDevice(QString path, QJsonValue body, Headers headers, milliseconds limit)
{
    return m_calls->postFromDevice(path, body, headers, limit);
}

QCoro::Task<QJsonValue> ApiService::getForAccount(AccountScope scope, QString path)
{
    return m_calls->callForAccount(scope, "GET", path);
}

QCoro::Task<QJsonValue> ApiService::postForAccount(AccountScope scope, QString path, QJsonValue body)
{
    return m_calls->callForAccount(scope, "POST", path, body);
}

// The key travels as a header, so a retry has to pass the key of the first attempt and not a fresh
// one.
QCoro::Task<QJsonValue> ApiService::writeForAccount(AccountScope scope, QString path, QJsonValue body, QString idempotencyKey)
{
    return m_calls->writeForAccount(scope, path, body, idempotencyKey);
}

QCoro::Task<QJsonObject> ApiService::uploadMediaForAccount(AccountScope scope, MediaUpload upload)
{
    return m_uploads->uploadMediaForAccount(scope, upload);
}

// callAs() knows the caller by this token alone. A 401 becomes an ApiException and is not reported
// to the session of the active account.
QCoro::Task<> ApiService::postForEnded(QString token, QString path, QJsonValue body)
{
    return doneWith(m_calls->callAs(ApiSession::bearer(token), "POST", path, body));
}

QCoro::Task<QJsonObject> ApiService::uploadMedia(MediaUpload upload, Progress progress,
                                                 std::shared_ptr<UploadClient> client)
{
    return m_uploads->uploadMedia(upload, progress, client);
}

QCoro::Task<QJsonObject> ApiService::uploadHoneycomb(HoneycombUpload upload, Progress progress,
                                                     std::shared_ptr<UploadClient> client)
{
    return m_uploads->uploadHoneycomb(upload, progress, client);
}

QCoro::Task<QJsonValue> ApiService::uploadFile(QString path, QString filePath)
{
    return m_uploads->uploadFile(path, filePath);
}

QCoro::Task<QJsonObject> ApiService::uploadProfilePhoto(QString filePath)
{
    return m_uploads->uploadProfilePhoto(filePath);
}

QCoro::Task<QJsonObject> ApiService::checkFileHash(QString sha256, qint64 size)
{
    return objectOf(post("/files/check-hash", QJsonObject{{"sha256", sha256}, {"file_size", size}}));
}

QCoro::Task<QJsonObject> ApiService::sendMediaByRef(MediaUpload upload, qint64 storedFileId)
{
    return m_uploads->sendStored(upload, storedFileId);
}

QCoro::Task<HttpAnswer> ApiService::postForm(QString path, MultipartForm form, milliseconds limit, Progress progress,
                                             std::shared_ptr<UploadClient> client)
{
    return m_uploads->postForm(path, form, limit, progress, client);
}

QCoro::Task<QJsonValue> ApiService::forwardMessages(QList<qint64> messageIds, QList<qint64> chatIds)
{
    return post("/messages/forward",
                QJsonObject{{"message_ids", json::array(messageIds)}, {"chat_ids", json::array(chatIds)}});
}

QCoro::Task<QJsonObject> ApiService::getMyStorageBytes()
{
    return objectOf(get("/me/storage"));
}

QCoro::Task<QJsonObject> ApiService::getChatStorageBytes(qint64 chatId)
{
    return objectOf(get(QStringLiteral("/chats/%1/storage").arg(chatId)));
}

QCoro::Task<QJsonObject> ApiService::getStorageQuota()
{
    return objectOf(get("/storage"));
}

QCoro::Task<QJsonObject> ApiService::getUserInfo(qint64 userId)
{
    return objectOf(get(QStringLiteral("/users/%1").arg(userId)));
}

QCoro::Task<QJsonObject> ApiService::getUserStatus(qint64 userId)
{
    return objectOf(get(QStringLiteral("/users/%1/status").arg(userId)));
}

// Asks for all users in one request and, if that fails, for one after another. The result can be
// shorter than the list of ids, so match the statuses by their content and not by position.
QCoro::Task<QList<QJsonObject>> ApiService::getUserStatusesBatch(QList<qint64> userIds)
{
    QList<QJsonObject> statuses;
    if (userIds.isEmpty())
        co_return statuses;
    try {
        const QJsonObject body{{"user_ids", json::array(userIds)}};
        const QJsonValue answer = co_await post("/users/statuses", body);
        // An answer in which no list is found gives an empty result. The fallback is only for a
        // request that throws.
        co_return json::objects(json::listIn(answer, {"data"}).value_or(QJsonArray()));
    } catch (const AccountSwitchedException &) {
        // Caught ahead of std::exception, its base, as the fallback would otherwise ask on behalf
        // of the new account.
        throw;
    } catch (const std::exception &failure) {
        DebugLogService::api(QStringLiteral("statuses one by one: ") + failure.what());
    }
    // With the ids 1, 2 and 3, a refusal for 2 leaves the statuses of 1 and 3, while a lost
    // connection at 2 leaves only that of 1.
    for (const qint64 id : userIds) {
        try {
            statuses.append(co_await getUserStatus(id));
        } catch (const AccountSwitchedException &) {
            // This handler must stay before that of ApiException, from which the type derives:
            // otherwise a switch would pass for one refused user and the loop would go on.
            throw;
        } catch (const ApiException &) {
            continue;                       // the others may still be told
        } catch (const TransportException &) {
            break;                          // the rest would wait in vain too
        }
    }
    co_return statuses;
}

QCoro::Task<QList<QJsonObject>> ApiService::getUserPhotos(qint64 userId)
{
    const QJsonValue answer = co_await get(QStringLiteral("/users/%1/photos").arg(userId));
    co_return json::objects(json::listIn(answer, {"photos", "data"}).value_or(QJsonArray()));
}

QCoro::Task<QList<QJsonObject>> ApiService::getMyPhotos()
{
    const QJsonValue answer = co_await get("/user/photos");
    co_return json::objects(json::listIn(answer, {"photos", "data"}).value_or(QJsonArray()));
}

QCoro::Task<> ApiService::setMainProfilePhoto(qint64 photoId)
{
    return doneWith(post(QStringLiteral("/user/photos/%1/set-main").arg(photoId)));
}

QCoro::Task<> ApiService::deleteProfilePhoto(qint64 photoId)
{
    return doneWith(remove(QStringLiteral("/user/photos/%1").arg(photoId)));
}

QCoro::Task<std::optional<QJsonObject>> ApiService::fetchLinkPreview(QString address)
{
    try {
        // Encodes the whole address, so that its own "&" or "#" does not end the parameter:
        // "a?b=1&c=2" becomes "a%3Fb%3D1%26c%3D2".
        const QString path = "/link-preview?url=" + QString::fromLatin1(QUrl::toPercentEncoding(address));
        // Goes to call() directly because get() takes no limit, and a preview is not worth the
        // usual 30 seconds.
        const QJsonValue answer = co_await m_calls->call("GET", path, QJsonValue::Undefined, {}, 8s);
        QJsonObject preview = json::unwrapped(answer, {"data"}).toObject();
        if (preview.isEmpty())
            co_return std::nullopt;
        // Callers find "url" in each preview: where the service leaves it out, it is the address
        // that was asked for.
        if (!preview.contains("url"))
            preview.insert("url", address);
        co_return preview;
    } catch (const std::exception &failure) {
        // An account switch ends here too, being a std::exception, and looks to the caller like a
        // page without a preview.
        DebugLogService::api(QStringLiteral("no link preview: ") + failure.what());
    }
    co_return std::nullopt;
}

QCoro::Task<> ApiService::notifyOffline()
{
    try {
        // The empty object is sent as "{}", unlike an undefined body, which would be empty. The
        // short limit bounds how long a caller waits for it.
        co_await post("/user/offline", QJsonObject(), {}, 3s);
    } catch (const std::exception &failure) {
        DebugLogService::api(QStringLiteral("offline not told: ") + failure.what());
    }
}

// Covers the writes that go through ApiCalls::call(). Those of writeForAccount() and
// postForAccount() go through callAs() and are not counted.
int ApiService::unansweredWrites() const
{
    return m_calls->unansweredWrites();
}

void ApiService::askLater(Turn request, std::function<void()> ask)
{
    // The connection goes with the first signal, whether or not the request is still current then.
    // If the service refuses again, askLater() has to be called again.
    connect(this, &ApiService::answering, this, [request, ask] {
        if (request.isCurrent())
            ask();
    }, Qt::SingleShotConnection);
}

void ApiService::leaveConnections()
{
    m_http->leaveConnections();
}

QCoro::Task<QString> ApiService::token()
{
    return m_session->token();
}

QString ApiService::cachedToken() const
{
    return m_session->cachedToken();
}

QCoro::Task<> ApiService::setToken(QString token)
{
    return m_session->setToken(token);
}

Headers ApiService::imageHeaders() const
{
    // This can't wait for the stored token, as it is no coroutine, so it uses the one in memory.
    return ApiSession::bearer(m_session->cachedToken());
}

std::function<Headers(const QUrl &)> ApiService::mediaHeaders() const
{
    // The headers are fixed when the function is made, but the configuration is read at each call.
    // Only the origins of the base and storage addresses get the token; a foreign host must not
    // see it.
    return [headers = imageHeaders()](const QUrl &address) {
        const auto isOwn = [&](const QString &own) { return haveSameOrigin(address, QUrl(own)); };
        const ApiConfig &config = ApiConfig::current();
        return isOwn(config.baseUrl) || isOwn(config.storageUrl) ? headers : Headers();
    };
}

void ApiService::accountChanged()
{
    m_session->accountChanged();
}

void ApiService::resetLogoutFlag()
{
    m_session->signedIn();
}

void ApiService::setSignedOut()
{
    m_session->setSignedOut();
}
