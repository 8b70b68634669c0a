#include "transcript_item.h"

#include "providers/chat/chat_settings_provider.h"
#include "providers/session_providers.h"
#include "services/voice/transcript_service.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono_literals;

TranscriptItem::Kind TranscriptItem::kindOf(const Transcript &transcript)
{
    switch (transcript.status) {
    case Transcript::Processing: return transcript.hasAnyText() ? Words : Waiting;
    case Transcript::Done: return transcript.hasText() ? Words : Silent;
    case Transcript::Empty: return Silent;
    case Transcript::Failed: return Failed;
    case Transcript::Unsupported: return Unsupported;
    default: return Offer;
    }
}

double TranscriptItem::estimate(milliseconds waited, int seconds)
{
    const double expected = seconds >= 1 ? std::clamp(0.5 * seconds, 4.0, 180.0) : 20;
    return std::clamp(double(waited.count()) / 1000 / expected, 0.0, 0.95);
}

double TranscriptItem::progress() const
{
    if (!m_ticker.isActive())
        return 0;
    return m_transcript.progress.value_or(estimate(Clock::current().elapsed() - m_waitStart, m_sound.file.duration.value_or(0)));
}

void TranscriptItem::setSound(const SoundFile &sound)
{
    if (sound == m_sound)
        return;
    m_sound = sound;
    emit soundChanged();
    refresh();
}

void TranscriptItem::componentComplete()
{
    QQuickItem::componentComplete();
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    connect(&m_providers->transcripts, &TranscriptService::changed, this, &TranscriptItem::refresh);
    refresh();
}

void TranscriptItem::itemChange(ItemChange change, const ItemChangeData &value)
{
    QQuickItem::itemChange(change, value);
    if (change == ItemVisibleHasChanged)
        requestByItself();
}

void TranscriptItem::refresh()
{
    if (!m_providers)
        return;
    const bool isKnown = m_sound.messageId > 0;             // to the service
    const Transcript transcript = isKnown ? m_providers->transcripts.of(m_sound.messageId) : Transcript();
    const Kind kind = isKnown ? kindOf(transcript) : Absent;
    if (kind != m_kind || transcript != m_transcript) {
        m_kind = kind;
        m_transcript = transcript;
        follow(transcript.status == Transcript::Processing);
        emit changed();
    }
    requestByItself();
}

void TranscriptItem::follow(bool isProcessing)
{
    if (!isProcessing)
        return m_ticker.stop();             // what was reached stays while it fades away
    if (!m_ticker.isActive()) {
        m_waitStart = Clock::current().elapsed();
        m_ticker.startRepeating(400ms, [this] { emit progressChanged(); });
    }
    emit progressChanged();
}

void TranscriptItem::requestByItself()
{
    if (!m_providers || m_kind == Absent || !isVisible() || std::exchange(m_hasBeenSeen, true))
        return;
    if (m_kind == Offer && m_providers->chatSettings.autoTranscribe())
        m_providers->transcripts.autoRequest(m_sound.messageId, m_sound.chatId);
}

void TranscriptItem::request()
{
    inBackground(m_providers->transcripts.request(m_sound.messageId, m_sound.chatId));
}
