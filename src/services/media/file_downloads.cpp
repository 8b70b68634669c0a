#include "file_downloads.h"

#include "services/transport/api_service.h"
#include "utils/size_text.h"

#include <QFileInfo>

#include <filesystem>

using namespace std::chrono_literals;

namespace {

MediaDownload::Progress calmed(const FileRequest &request)
{
    if (!request.progress)
        return {};
    return [report = request.progress, expected = request.size.value_or(0),
            last = std::optional<milliseconds>()](qint64 received, std::optional<qint64> size) mutable {
        const qint64 total = size.value_or(expected);
        const milliseconds now = Clock::current().elapsed();
        if (last && now - *last <= 100ms && received != total)
            return;
        report(last || received == total ? received : 0, total);
        last = now;
    };
}

} // namespace

QCoro::Task<> FileDownloads::fetch(FileRequest request)
{
    co_await m_api.token();                 // from now on it is known to the headers
    const AddressHeaders headers = m_api.mediaHeaders();
    bool isAsked = request.token == FileRequest::AtOnce;
    if (!isAsked) {
        try {
            co_await attempt(request, {});
        } catch (const ApiException &refusal) {
            isAsked = request.token == FileRequest::WhenAsked && (refusal.status == 401 || refusal.status == 403);
            if (!isAsked || headers(QUrl(request.url)).isEmpty())
                throw;
        }
    }
    if (isAsked)
        co_await attempt(request, headers);
}

QCoro::Task<> FileDownloads::attempt(FileRequest request, AddressHeaders headers)
{
    QFile::remove(request.path);
    const MediaSource source{headers, m_network, QUrl(request.url), QFileInfo(request.path).path(), DownloadKind::File,
                             request.size == 0};
    const auto download = co_await MediaDownload::whole(source, this, calmed(request), request.stop);
    std::filesystem::rename(download->path().toStdString(), request.path.toStdString());
    qInfo("[Download] Complete: %s", qUtf8Printable(size_text::rounded(download->end())));
}

void FileDownloads::leaveConnections()
{
    m_network = MediaNetwork::make();
    for (MediaDownload *download : findChildren<MediaDownload *>())
        download->doubtConnection();
}
