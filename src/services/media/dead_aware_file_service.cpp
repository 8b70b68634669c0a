#include "dead_aware_file_service.h"

#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/dead_media_urls.h"

using namespace Qt::Literals::StringLiterals;

QCoro::Task<DeadAwareFileService::Download> DeadAwareFileService::fetch(MediaRequest request)
{
    if (DeadMediaUrls::shouldSkip(request.url))
        throw ApiException(fixedText<"fileIsGone">(), 404);
    const Turnstile::Pass place = co_await m_places.enter();
    const MediaSource source{request.headers, m_networks[m_turn++ % 2], QUrl(request.url), m_folder, request.kind};
    const std::shared_ptr<MediaDownload> download(new MediaDownload(source, 0, this),
                                                  [](MediaDownload *download) { download->deleteLater(); });
    Deferred<> over;
    connect(download.get(), &MediaDownload::advanced, this, [download = download.get(), progress = request.progress, over]() mutable {
        if (download->state() == MediaDownload::Complete || download->state() == MediaDownload::Broken)
            over.resolve();
        else if (progress)
            progress(download->end(), download->size());
    });
    co_await over;
    if (download->state() == MediaDownload::Complete)
        co_return download;
    const int refusal = download->refusal();
    if (refusal == 404 || refusal == 410)
        DeadMediaUrls::markDead(request.url);
    if (refusal > 0)
        throw ApiException(u"HTTP %1"_s.arg(refusal), refusal);
    throw TransportException(TransportException::Other, u"The file could not be fetched"_s);
}

void DeadAwareFileService::leaveConnections()
{
    for (Network &network : m_networks)
        network = std::make_shared<QNetworkAccessManager>();
    for (MediaDownload *download : findChildren<MediaDownload *>())
        download->doubtConnection();
}
