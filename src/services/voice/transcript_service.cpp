#include "transcript_service.h"

#include "database/database_service.h"
#include "services/transport/api_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/json.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int mostAutomatic = 40;

const std::pair<QLatin1StringView, Transcript::Status> statusNames[] = {
    {"queued"_L1, Transcript::Processing}, {"processing"_L1, Transcript::Processing}, {"done"_L1, Transcript::Done},
    {"empty"_L1, Transcript::Empty}, {"unsupported"_L1, Transcript::Unsupported}, {"failed"_L1, Transcript::Failed},
};

Transcript::Status statusOf(const QString &name)
{
    const auto known = std::find_if(std::begin(statusNames), std::end(statusNames), [&](const auto &status) { return status.first == name; });
    return known == std::end(statusNames) ? Transcript::None : known->second;
}

QString nameOf(Transcript::Status status)
{
    return std::find_if(std::begin(statusNames), std::end(statusNames), [=](const auto &name) { return name.second == status; })->first;
}

std::optional<double> progressOf(const QJsonValue &value)
{
    const std::optional<double> progress = json::looseNumber(value);
    if (!progress)
        return progress;
    return std::clamp(*progress > 1 ? *progress / 100 : *progress, 0.0, 1.0);
}

Transcript transcriptOf(const QJsonObject &data)
{
    const QString text = json::text(data["text"_L1]);
    return {statusOf(json::text(data["status"_L1])), text.isNull() ? json::text(data["partial"_L1]) : text, json::text(data["lang"_L1]),
            progressOf(data["progress"_L1])};
}

QString pathOf(qint64 messageId, const char *what)
{
    return u"/messages/%1/%2"_s.arg(messageId).arg(QLatin1StringView(what));
}

} // namespace

struct TranscriptService::Poll
{
    qint64 chatId = 0;
    milliseconds start = Clock::current().elapsed();
    bool isSlow = false;
    Timer timer;
    Turns life;                             // an answer that comes after its end is worth nothing
};

TranscriptService::TranscriptService(ApiService &api, DatabaseService &database, WebSocketService &socket)
    : m_api(api), m_database(database), m_socket(socket)
{
}

TranscriptService::~TranscriptService()
{
    m_database.removeBeforeClearListener(this);
}

// What is stored

QCoro::Task<> TranscriptService::init()
{
    if (std::exchange(m_isInitialised, true))
        co_return;
    m_database.addBeforeClearListener(this, [this] { forgetAccount(); });
    m_socket.on(u"message.transcript"_s, this, [this](const SocketEvent &event) { applyEvent(event.data); });
    co_await load();
}

QCoro::Task<> TranscriptService::reloadFromDb()
{
    if (m_isInitialised)
        co_await load();
}

QCoro::Task<> TranscriptService::load()
{
    const Turn epoch = m_epoch.current();
    const QList<DbTranscript> rows = co_await m_database.getTranscripts();
    if (!epoch.isCurrent())
        co_return;
    for (const DbTranscript &row : rows) {
        const Transcript::Status status = statusOf(row.status);
        if (status != Transcript::Processing && !m_known.contains(row.messageId))       // what was heard meanwhile is newer
            m_known.insert(row.messageId, {status, row.text, row.lang, {}});
    }
    if (!m_known.isEmpty())
        emit changed();
}

void TranscriptService::set(qint64 messageId, const Transcript &transcript, qint64 chatId)
{
    m_known.insert(messageId, transcript);
    emit changed();
    const bool isFinal = transcript.status != Transcript::Processing && transcript.status != Transcript::None;
    if (isFinal && !m_deleted.contains(messageId))
        m_database.upsertTranscript({messageId, chatId, nameOf(transcript.status), transcript.text, transcript.lang});
}

void TranscriptService::noteDeleted(qint64 messageId)
{
    m_deleted.insert(messageId);
    m_polls.erase(messageId);
}

void TranscriptService::forgetAccount()
{
    m_epoch.next();
    m_polls.clear();
    m_queueTimer.stop();
    m_queue.clear();
    m_queued.clear();
    m_requested.clear();
    m_deleted.clear();
    if (m_known.isEmpty())
        return;
    m_known.clear();
    emit changed();
}

// Asking for one

QCoro::Task<> TranscriptService::request(qint64 messageId, qint64 chatId)
{
    const Transcript::Status known = of(messageId).status;
    if (messageId <= 0 || known == Transcript::Processing || known == Transcript::Done || m_requested.contains(messageId)
        || m_deleted.contains(messageId))
        co_return;
    const Turn epoch = m_epoch.current();
    m_requested.insert(messageId);
    set(messageId, {Transcript::Processing}, chatId);

    Transcript result;
    try {
        const QJsonValue answer = co_await m_api.post(pathOf(messageId, "transcribe"));
        result = transcriptOf(answer.toObject());
        if (result.status == Transcript::Unsupported || result.status == Transcript::Failed)
            result = {result.status};
    } catch (const AccountSwitchedException &) {
        co_return;                          // nobody looks at it any more
    } catch (const ApiException &refusal) {
        constexpr int never[] = {403, 404, 422, 501};
        const int status = refusal.status.value_or(0);
        const bool isFinal = std::find(std::begin(never), std::end(never), status) != std::end(never);
        result.status = isFinal ? Transcript::Unsupported : Transcript::Failed;
        if (epoch.isCurrent())
            DebugLogService::general(u"[Transcript] request %1 failed: %2 %3"_s.arg(messageId).arg(status).arg(refusal.message));
    } catch (const std::exception &failure) {
        result.status = Transcript::Failed;
        if (epoch.isCurrent())
            DebugLogService::general(u"[Transcript] request %1 error: %2"_s.arg(messageId).arg(QString::fromUtf8(failure.what())));
    }
    if (!epoch.isCurrent())
        co_return;
    m_requested.remove(messageId);
    if (of(messageId).status != Transcript::Processing)     // an event was quicker
        co_return;
    if (result.status == Transcript::None || result.status == Transcript::Processing)
        startPolling(messageId, chatId);
    else
        set(messageId, result, chatId);
}

void TranscriptService::autoRequest(qint64 messageId, qint64 chatId)
{
    if (messageId <= 0 || m_queued.size() >= mostAutomatic || m_queued.contains(messageId))
        return;
    m_queued.insert(messageId);
    if (of(messageId).status != Transcript::None)
        return;
    m_queue.append({messageId, chatId});
    if (!m_queueTimer.isActive())
        m_queueTimer.startRepeating(450ms, [this] { requestNext(); });
}

void TranscriptService::requestNext()
{
    if (m_queue.isEmpty()) {
        m_queueTimer.stop();
        return;
    }
    const auto [messageId, chatId] = m_queue.takeFirst();
    if (of(messageId).status == Transcript::None)
        inBackground(request(messageId, chatId));
}

// While the service works

void TranscriptService::startPolling(qint64 messageId, qint64 chatId)
{
    if (m_deleted.contains(messageId))
        return;
    auto &poll = m_polls[messageId];
    poll = std::make_unique<Poll>();
    poll->chatId = chatId;
    poll->timer.startRepeating(2s, [this, messageId] { tick(messageId); });
}

void TranscriptService::tick(qint64 messageId)
{
    Poll &poll = *m_polls.at(messageId);
    const milliseconds waited = Clock::current().elapsed() - poll.start;
    const bool isProcessing = of(messageId).status == Transcript::Processing;
    if (waited > 12min || !isProcessing) {
        const qint64 chatId = poll.chatId;
        m_polls.erase(messageId);
        if (isProcessing)
            set(messageId, {Transcript::Failed}, chatId);
    } else if (poll.isSlow || waited <= 30s) {
        inBackground(ask(messageId));
    } else {
        poll.isSlow = true;
        poll.timer.startRepeating(6s, [this, messageId] { tick(messageId); });
    }
}

QCoro::Task<> TranscriptService::ask(qint64 messageId)
{
    const Poll &poll = *m_polls.at(messageId);
    const Turn life = poll.life.current();
    const qint64 chatId = poll.chatId;
    QJsonValue answer;
    try {
        answer = co_await m_api.get(pathOf(messageId, "transcript"));
    } catch (const std::exception &) {
        co_return;                          // asked again before long
    }
    if (!life.isCurrent())
        co_return;
    Transcript transcript = transcriptOf(answer.toObject());
    if (transcript.status != Transcript::Processing && transcript.status != Transcript::None) {
        m_polls.erase(messageId);
        set(messageId, {transcript.status, transcript.text, transcript.lang}, chatId);
    } else if (!transcript.text.isEmpty() || transcript.progress) {
        const QString text = transcript.text.isEmpty() ? of(messageId).text : transcript.text;
        set(messageId, {Transcript::Processing, text, {}, transcript.progress}, chatId);
    }
}

void TranscriptService::applyEvent(const QJsonObject &data)
{
    const std::optional<qint64> messageId = json::strictInt(data["message_id"_L1]);
    Transcript transcript = transcriptOf(data);
    if (!messageId || transcript.status == Transcript::None)
        return;
    const qint64 chatId = json::strictInt(data["chat_id"_L1]).value_or(0);
    const Transcript known = of(*messageId);
    if (transcript.status != Transcript::Processing) {
        m_polls.erase(*messageId);
        set(*messageId, transcript, chatId);
        return;
    }
    if (known.status == Transcript::Done)                   // told before that, and late
        return;
    if (transcript.text.isEmpty())
        transcript.text = known.text;
    set(*messageId, transcript, chatId);
    if (!m_polls.contains(*messageId) && !m_requested.contains(*messageId))
        startPolling(*messageId, chatId);                   // the event that ends it may be missed
}
