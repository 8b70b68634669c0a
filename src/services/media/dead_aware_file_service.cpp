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
    try {
        co_return co_await MediaDownload::whole(source, this, request.progress, request.stop);
    } catch (const ApiException &refusal) {
        if (refusal.status == 404 || refusal.status == 410)
            DeadMediaUrls::markDead(request.url);
        throw;
    }
}

void DeadAwareFileService::leaveConnections()
{
    for (auto &network : m_networks)
        network = MediaNetwork::make();
    for (MediaDownload *download : findChildren<MediaDownload *>())
        download->doubtConnection();
}
