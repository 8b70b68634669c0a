/*
 * Declares the uploads, which share one session, one HTTP client and one way of making JSON calls,
 * and which differ in whose account they use and in how they report a refusal.
 */
#pragma once

#include "api_calls.h"
#include "media_upload.h"
#include "multipart_form.h"

// The calls that send files.
class ApiUploads
{
public:
    using Progress = HttpClient::Progress;

    ApiUploads(ApiSession &session, HttpClient &http, ApiCalls &calls)
        : m_session(session), m_http(http), m_calls(calls) {}

    // Parameters are taken by value because these are coroutines: a reference could dangle after
    // the first co_await, while a copy lives until the task is done.
    QCoro::Task<QJsonObject> uploadMedia(MediaUpload upload, Progress progress, std::shared_ptr<UploadClient> client);
    QCoro::Task<QJsonObject> uploadHoneycomb(HoneycombUpload upload, Progress progress,
                                             std::shared_ptr<UploadClient> client);
    QCoro::Task<QJsonObject> sendStored(MediaUpload upload, qint64 storedFileId);
    QCoro::Task<QJsonObject> uploadMediaForAccount(AccountScope scope, MediaUpload upload);
    QCoro::Task<QJsonValue> uploadFile(QString path, QString filePath);
    QCoro::Task<QJsonObject> uploadProfilePhoto(QString filePath);
    QCoro::Task<HttpAnswer> postForm(QString path, MultipartForm form, milliseconds limit, Progress progress,
                                     std::shared_ptr<UploadClient> client);

private:
    struct Refusals                         // shown when the service gives no text of its own
    {
        QString storageFull;
        QString other;
    };

    QCoro::Task<QJsonObject> postMessage(QString path, MultipartForm form, QString idempotencyKey, Refusals refusals,
                                         Progress progress, std::shared_ptr<UploadClient> client);

    // Held but not owned: all three must outlive the uploads that are under way.
    ApiSession &m_session;
    HttpClient &m_http;
    ApiCalls &m_calls;
};
