#pragma once

#include "utils/deferred.h"

#include <QDateTime>
#include <QJsonArray>
#include <QJsonObject>
#include <QObject>

// The upload of one temporary message's file. It lives as long as the message waits for it.
class UploadTask : public QObject
{
Q_OBJECT
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
    Q_PROPERTY(Phase phase READ phase NOTIFY phaseChanged)
    Q_PROPERTY(bool isActive READ isActive NOTIFY phaseChanged)

public:
    enum Phase { Waiting, Compressing, Uploading, Completed, Failed };
    Q_ENUM(Phase)

    UploadTask(qint64 tempMessageId, qint64 chatId, const QString &filePath, const QString &clientOpId,
               const QString &type, QObject *parent = nullptr);

    // The form that survives the end of the program.
    QJsonObject toResurrectJson() const;
    // A failed task, ready to be tried again. Throws JsonError without "tempMessageId", "chatId" or "filePath".
    static std::unique_ptr<UploadTask> fromResurrectJson(const QJsonObject &json);

    // From 0 to 1: of the compression while compressing, of the transfer while uploading.
    double progress() const { return m_progress; }
    void setProgress(double progress);

    Phase phase() const { return m_phase; }
    void setPhase(Phase phase);
    bool isActive() const;

    const qint64 tempMessageId;
    const qint64 chatId;
    QString filePath;
    const QString clientOpId;
    QString type;
    QString text;
    QJsonArray customEmoji;                             // objects, as in a message's meta
    bool shouldCompress = false;
    bool sendAsFile = false;
    std::optional<qint64> originalSize;
    std::optional<int> originalWidth;
    std::optional<int> originalHeight;
    QString localPreviewPath;                           // a film's still picture
    QString originalFilename;
    QString mediaGroupId;
    std::optional<qint64> replyToId;
    std::optional<QDateTime> sentAt;                    // by the user: the same for all that was sent at one go
    std::optional<int> errorCode;                       // the status of the service's last refusal

    // The run under way
    int quickRetries = 0;                               // since the user or the program last began anew
    int transientRetries = 0;
    std::optional<qint64> uploadedBytes;                // absent until the first report
    std::optional<qint64> totalBytes;                   // absent until the file's length is known
    bool cancelled = false;
    bool suspended = false;
    bool wasSent = false;                               // at least once, perhaps in part
    bool hasPlace = false;                              // nothing holds it up any more: it is prepared and sent
    bool hasArrived = false;                            // the service has its message, whatever became of the answer
    std::function<void()> abort;                        // ends the present step; empty when nothing can
    QString preparedPath;                               // the smaller or upright copy that is sent
    std::optional<Deferred<QString>> precompressedPath; // a compression that was begun before sending

signals:
    void progressChanged();
    void phaseChanged();

private:
    double m_progress = 0;
    Phase m_phase = Uploading;
};
