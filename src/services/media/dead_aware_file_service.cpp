#include "dead_aware_file_service.h"

#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/clock.h"
#include "utils/dead_media_urls.h"

using namespace Qt::Literals::StringLiterals;

static void dismiss(std::shared_ptr<SharedPlaces::Guest> guest)
{
    guest->notice.request_stop();
    guest->place.resolve();                 // it needn't wait for one to learn of it
}

QCoro::Task<DeadAwareFileService::Download> DeadAwareFileService::fetch(MediaRequest request)
{
    if (DeadMediaUrls::shouldSkip(request.url) || Clock::current().now() < m_refused.value(request.url))
        throw ApiException(fixedText<"fileIsGone">(), 404);
    for (bool isSlow = false;; isSlow = true) {
        const auto guest = m_places.enter(isSlow);
        const std::stop_callback onStop(request.stop, [guest] { dismiss(guest); });
        co_await guest->place;
        if (request.stop.stop_requested())
            throw TransportException(TransportException::Cancelled, "nobody wants it any more");
        const MediaSource source{request.headers, m_networks[m_turn++ % 2], QUrl(request.url), m_folder, request.kind};
        try {
            co_return co_await MediaDownload::whole(source, this, request.progress, guest->notice.get_token());
        } catch (const ApiException &refusal) {
            if (refusal.status == 404 || refusal.status == 410)
                DeadMediaUrls::markDead(request.url);
            noteRefusal(request.url);
            throw;
        } catch (const TransportException &failure) {
            if (failure.kind == TransportException::BadAnswer)
                noteRefusal(request.url);
            if (failure.kind != TransportException::Cancelled || request.stop.stop_requested())
                throw;
        }
    }
}

// Other hosts would learn of each look.
void DeadAwareFileService::noteRefusal(const QString &url)
{
    if (!isConfigured(QUrl(url)))
        m_refused.insert(url, Clock::current().now().addDays(1));
}

void DeadAwareFileService::leaveConnections()
{
    for (auto &network : m_networks)
        network = MediaNetwork::make();
    for (MediaDownload *download : findChildren<MediaDownload *>())
        download->doubtConnection();
}
