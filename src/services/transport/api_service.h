#pragma once

#include "api_exception.h"
#include "device_identity.h"
#include "utils/clock.h"
#include "utils/turns.h"

#include <QJsonArray>
#include <QNetworkAccessManager>
#include <QPointer>

class QNetworkReply;

using Headers = QList<std::pair<QByteArray, QByteArray>>;

// The running transfer of one upload. Closing it ends the transfer with TransportException::Cancelled.
class UploadClient
{
public:
    void close();
    bool isClosed() const { return m_isClosed; }

private:
    friend class ApiService;
    QPointer<QNetworkReply> m_reply;
    bool m_isClosed = false;
};

struct MediaUpload
{
    qint64 chatId = 0;
    QString filePath;
    QString filename;                       // null = the file's own name
    QString type;                           // "voice", "file", ...; null = as the service sees it
    QString text;
    QJsonArray customEmoji;
    std::optional<qint64> replyToId;
    QString mediaGroupId;
    int width = 0;
    int height = 0;
    QString idempotencyKey;
};

struct HoneycombUpload
{
    qint64 chatId = 0;
    QString videoPath;
    QString thumbnailPath;
    int duration = 0;                       // seconds
    QString idempotencyKey;
};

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

    // The header with the active account's device id; empty when the id can't be read.
    QCoro::Task<Headers> deviceHeader();

    // A signed-in account that need not be the active one
    QCoro::Task<QJsonValue> getForAccount(AccountScope scope, QString path);
    QCoro::Task<QJsonValue> postForAccount(AccountScope scope, QString path, QJsonValue body);
    QCoro::Task<QJsonObject> uploadMediaForAccount(AccountScope scope, MediaUpload upload);

    // Files
    QCoro::Task<QJsonObject> uploadMedia(MediaUpload upload, Progress progress, std::shared_ptr<UploadClient> client);
    QCoro::Task<QJsonObject> uploadHoneycomb(HoneycombUpload upload, Progress progress,
                                             std::shared_ptr<UploadClient> client);
    QCoro::Task<QJsonValue> uploadFile(QString path, QString filePath);     // one part named "avatar"
    QCoro::Task<QJsonObject> uploadProfilePhoto(QString filePath);
    QCoro::Task<QJsonObject> checkFileHash(QString sha256, qint64 size);
    QCoro::Task<QJsonObject> sendMediaByRef(MediaUpload upload, qint64 storedFileId);

    // Small calls that several domains share
    QCoro::Task<QJsonValue> forwardMessages(QList<qint64> messageIds, QList<qint64> chatIds);
    QCoro::Task<QJsonObject> getMyStorageBytes();
    QCoro::Task<QJsonObject> getChatStorageBytes(qint64 chatId);
    QCoro::Task<QJsonObject> getStorageQuota();
    QCoro::Task<QJsonObject> getUserInfo(qint64 userId);
    QCoro::Task<QJsonObject> getUserStatus(qint64 userId);
    QCoro::Task<QList<QJsonObject>> getUserStatusesBatch(QList<qint64> userIds);
    QCoro::Task<std::optional<QJsonObject>> fetchLinkPreview(QString address);      // never fails
    QCoro::Task<> notifyOffline();                                                  // never fails

    // The session
    QCoro::Task<QString> token();           // of the active account; null when signed out; never fails
    QCoro::Task<> setToken(QString token);  // null deletes it
    Headers imageHeaders() const;           // for media of the service's own host
    void accountChanged();                  // the active slot is another one now
    void resetLogoutFlag();                 // after a sign-in
    void setSignedOut();                    // from now on a 401 signs nobody out
    std::function<void()> onAutoLogout;     // a confirmed 401 ended the session
};
