#pragma once

#include "upload_run.h"
#include "utils/file_hasher.h"

class ApiService;
struct MediaUpload;

// Sends a picture, video, document, sound or voice note: made smaller where that is wanted, and without any transfer
// when the service has the same file already.
class MediaUploadRun : public UploadRun
{
public:
    using UploadRun::UploadRun;

protected:
    QCoro::Task<Message> send() override;
    void failed(const UploadFailure &failure) override;

private:
    struct FreeSpace                        // in bytes; absent = not known
    {
        std::optional<qint64> mine;
        std::optional<qint64> ofChat;
    };
    static QCoro::Task<FreeSpace> freeSpace(ApiService &api, std::optional<qint64> sharedChatId, Turn account);
    static QCoro::Task<std::optional<qint64>> freeBytes(QCoro::Task<QJsonObject> question);
    void checkFits(qint64 size, const FreeSpace &space) const;      // throws ApiException

    QCoro::Task<QString> preparedFile();
    QCoro::Task<QString> compressedVideo();
    bool mayBeKnown() const;                // to the service, under any name
    QCoro::Task<std::optional<Message>> sendKnownFile(HashResult hash);
    QCoro::Task<Message> transfer(QString path);
    QCoro::Task<> seedVideoCache(Message server, QString path);
    MediaUpload upload() const;
};
