#include "stream_progress.h"

#include "providers/session_providers.h"
#include "services/transport/arriving_films.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono_literals;

void StreamProgress::setKey(const QString &key)
{
    if (std::exchange(m_key, key) == key)
        return;
    m_progress.reset();
    m_hasSeen = false;
    m_looks = 0;
    emit keyChanged();
    emit changed();
    if (key.isEmpty())
        m_looking.stop();
    else
        m_looking.startRepeating(400ms, [this] { look(); });
}

void StreamProgress::look()
{
    constexpr int mostLooks = 21;           // without a trace of it
    ++m_looks;
    const MediaDownload *download = engineObject<SessionProviders>(qmlEngine(this))->arrivingFilms.progressOf(m_key);
    const std::optional<double> progress = download ? std::optional(download->progress()) : std::nullopt;
    if (!progress && !m_progress && (m_hasSeen || m_looks >= mostLooks))
        m_looking.stop();
    m_hasSeen = m_hasSeen || progress;
    if (std::exchange(m_progress, progress) != progress)
        emit changed();
}
