#pragma once

#include "api_exception.h"
#include "device_identity.h"
#include "media_upload.h"
#include "multipart_form.h"
#include "upload_client.h"

class ApiCalls;
class ApiSession;
class ApiUploads;
class HttpClient;

// The single REST client. Calls answer the decoded JSON (undefined for an empty body) or throw: ApiException for
// a refusal, AccountSwitchedException when the account changed meanwhile, TransportException without an answer.
class ApiService : public QObject
{
    Q_OBJECT
public:
    using Progress = std::function<void(double)>;       // 0 to 1

    ApiService(SecureStore &secrets, const AccountRegistry &accounts, DeviceIdentity &device,
               QObject *parent = nullptr);
    ~ApiService() override;

    QCoro::Task<QJsonValue> get(QString path, Headers headers = {});
    QCoro::Task<QJsonValue> post(QString path, QJsonValue body = QJsonValue::Undefined, Headers headers = {},
                                 milliseconds limit = std::chrono::seconds(30));
    QCoro::Task<QJsonValue> put(QString path, QJsonValue body);
    QCoro::Task<QJsonValue> patch(QString path, QJsonValue body, Headers headers = {});
    QCoro::Task<QJsonValue> remove(QString path, Headers headers = {});     // DELETE

    // For calls that tell the service which device makes them, where its id can be read.
    QCoro::Task<QJsonValue> postFromDevice(QString path, QJsonValue body = QJsonValue::Undefined, Headers headers = {},
                                           milliseconds limit = std::chrono::seconds(30));

    // A signed-in account that need not be the active one
    QCoro::Task<QJsonValue> getForAccount(AccountScope scope, QString path);
    QCoro::Task<QJsonValue> postForAccount(AccountScope scope, QString path, QJsonValue body);
    // A new message: the same key twice makes one.
    QCoro::Task<QJsonValue> writeForAccount(AccountScope scope, QString path, QJsonValue body, QString idempotencyKey);
    QCoro::Task<QJsonObject> uploadMediaForAccount(AccountScope scope, MediaUpload upload);
    // In the name of a session that is over here, and of which the service has yet to hear.
    QCoro::Task<> postForEnded(QString token, QString path, QJsonValue body = QJsonValue::Undefined);

    // Files
    QCoro::Task<QJsonObject> uploadMedia(MediaUpload upload, Progress progress, std::shared_ptr<UploadClient> client);
    QCoro::Task<QJsonObject> uploadHoneycomb(HoneycombUpload upload, Progress progress,
                                             std::shared_ptr<UploadClient> client);
    QCoro::Task<QJsonValue> uploadFile(QString path, QString filePath);     // one part named "avatar"
    QCoro::Task<QJsonObject> uploadProfilePhoto(QString filePath);
    QCoro::Task<QJsonObject> checkFileHash(QString sha256, qint64 size);
    QCoro::Task<QJsonObject> sendMediaByRef(MediaUpload upload, qint64 storedFileId);
    // A form of the caller's own, with the answer as it came: refusals are not thrown and sign nobody out.
    QCoro::Task<HttpAnswer> postForm(QString path, MultipartForm form, milliseconds limit, Progress progress = {},
                                     std::shared_ptr<UploadClient> client = {});

    // Small calls that several domains share
    QCoro::Task<QJsonValue> forwardMessages(QList<qint64> messageIds, QList<qint64> chatIds);
    QCoro::Task<QJsonObject> getMyStorageBytes();
    QCoro::Task<QJsonObject> getChatStorageBytes(qint64 chatId);
    QCoro::Task<QJsonObject> getStorageQuota();
    QCoro::Task<QJsonObject> getUserInfo(qint64 userId);
    QCoro::Task<QJsonObject> getUserStatus(qint64 userId);
    QCoro::Task<QList<QJsonObject>> getUserStatusesBatch(QList<qint64> userIds);
    QCoro::Task<QList<QJsonObject>> getUserPhotos(qint64 userId);
    QCoro::Task<QList<QJsonObject>> getMyPhotos();
    QCoro::Task<> setMainProfilePhoto(qint64 photoId);
    QCoro::Task<> deleteProfilePhoto(qint64 photoId);
    QCoro::Task<std::optional<QJsonObject>> fetchLinkPreview(QString address);      // never fails
    QCoro::Task<> notifyOffline();                                                  // never fails

    int unansweredWrites() const;           // calls that change something, and are on their way

    // For what the service has refused for now: asks again as soon as it may answer, if `request` is still current then.
    void askLater(Turn request, std::function<void()> ask);

    // For when the connections may be dead without a word: after a sleep, or on another network.
    void leaveConnections();

    // The session
    QCoro::Task<QString> token();           // of the active account; null when signed out; never fails
    QString cachedToken() const;            // null unless in memory, where it is as long as somebody is signed in
    QCoro::Task<> setToken(QString token);  // null deletes it; with the token before, its session is over
    Headers imageHeaders() const;           // for media of the service's own host
    // What goes with a request for a file, empty for a foreign address. It stays the same for a file that is still
    // being fetched when another account comes.
    std::function<Headers(const QUrl &address)> mediaHeaders() const;
    void accountChanged();                  // the active slot is another one now
    void resetLogoutFlag();                 // after a sign-in
    void setSignedOut();                    // from now on a 401 signs nobody out

signals:
    void sessionEnded();                    // by a confirmed 401
    void answering();                       // what was refused for now may be answered: the socket tells, or else a call

private:
    const std::unique_ptr<HttpClient> m_http;
    const std::unique_ptr<ApiSession> m_session;
    const std::unique_ptr<ApiCalls> m_calls;
    const std::unique_ptr<ApiUploads> m_uploads;
    milliseconds m_answeringAt{0};
};
