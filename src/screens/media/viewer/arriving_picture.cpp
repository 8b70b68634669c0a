#include "arriving_picture.h"

#include "providers/session_providers.h"
#include "services/media/media_file_cache.h"
#include "widgets/engine/engine_object.h"

// The cache fetches each file once, for all who ask for it.
QCoro::Task<> ArrivingPicture::follow()
{
    MediaRequest request{.url = m_url, .key = m_cacheKey, .isForView = true};
    request.progress = [this, life = m_life.current()](qint64 received, std::optional<qint64> size) {
        if (!life.isCurrent())
            return;
        m_progress = std::min(1.0, double(received) / double(std::max<qint64>(1, size.value_or(1))));
        emit advanced();
    };
    try {
        co_await engineObject<SessionProviders>(qmlEngine(this))->media.getFile(request);
    } catch (const std::exception &) {                      // whoever draws the picture says so
    }
}
