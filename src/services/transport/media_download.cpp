#include "media_download.h"

#include "api_exception.h"
#include "utils/debug_log_service.h"
#include "utils/deferred.h"

using namespace std::chrono_literals;

namespace {

constexpr milliseconds longestSilence = 30s;
constexpr int mostRedirects = 5;

} // namespace

MediaDownload::MediaDownload(const MediaSource &source, qint64 begin, QObject *parent)
    : QObject(parent), m_source(source), m_begin(begin), m_end(begin)
{
    ask(source.url);
}

QCoro::Task<std::shared_ptr<const MediaDownload>> MediaDownload::whole(MediaSource source, QObject *parent, Progress progress,
                                                                      std::stop_token stop)
{
    const std::shared_ptr<MediaDownload> download(new MediaDownload(source, 0, parent),
                                                  [](MediaDownload *download) { download->deleteLater(); });
    Deferred<> over;
    connect(download.get(), &MediaDownload::advanced, parent, [download = download.get(), progress, over]() mutable {
        if (download->state() == Complete || download->state() == Broken)
            over.resolve();
        else if (progress)
            progress(download->end(), download->size());
    });
    const std::stop_callback onStop(stop, [download = download.get()] { download->cancel(); });
    co_await over;
    if (download->state() == Broken)
        std::rethrow_exception(download->failure());
    co_return download;
}

std::unique_ptr<MediaDownload> MediaDownload::ahead(qint64 begin) const
{
    return std::make_unique<MediaDownload>(m_source, begin);
}

void MediaDownload::cancel()
{
    breakOff(TransportException(TransportException::Cancelled, "The download was stopped"));
}

void MediaDownload::doubtConnection()
{
    if (m_state == Asked || m_state == Arriving)
        m_silence.start(3s, [this] { breakOffSilent(); });
}

double MediaDownload::progress() const
{
    if (m_state == Complete)
        return 1;
    return m_size.value_or(0) > 0 ? double(m_end) / double(*m_size) : 0;
}

QCoro::Task<> MediaDownload::ask(QUrl url)
{
    m_silence.start(longestSilence, [this] { breakOffSilent(); });
    m_url = url;
    const Turn life = m_life.current();
    const auto way = co_await wayTo(url);
    if (!life.isCurrent() || m_state != Asked)
        co_return;
    if (!way) {
        DebugLogService::api("a file was not fetched: its address lies in this network");
        const auto refuse = [this] { breakOff(TransportException(TransportException::Refused, "The address lies in this network")); };
        QMetaObject::invokeMethod(this, refuse, Qt::QueuedConnection);                      // nobody listens yet
        co_return;
    }
    QNetworkRequest request = *way;
    // Redirects are followed here, so that the token stays with the service.
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    request.setRawHeader("Accept-Encoding", "identity");
    for (const auto &[name, value] : m_source.headers ? m_source.headers(url) : Headers())
        request.setRawHeader(name, value);
    if (m_begin > 0)
        request.setRawHeader("Range", "bytes=" + QByteArray::number(m_begin) + '-');

    m_transfer.reset(new MediaTransfer(m_source, m_begin), std::mem_fn(&QObject::deleteLater));
    connect(m_transfer.get(), &MediaTransfer::changed, this, &MediaDownload::follow);
    QMetaObject::invokeMethod(m_transfer.get(), [transfer = m_transfer.get(), request] { transfer->start(request); });
}

void MediaDownload::follow()
{
    if (!m_transfer || m_state == Complete || m_state == Broken)
        return;                                             // it was on its way when that came
    m_silence.start(longestSilence, [this] { breakOffSilent(); });
    const MediaTransfer::News news = m_transfer->news();
    m_path = news.path;
    if (news.end > m_end || (m_state == Asked && news.isWhole)) {
        if (m_state == Asked)
            m_validUntil = news.validSeconds ? std::optional(Clock::current().now().addSecs(*news.validSeconds)) : news.validUntil;
        m_state = Arriving;
        m_size = news.size;
        m_end = news.end;
        emit advanced();
        if (m_state != Arriving)
            return;
    }
    if (news.isWhole)
        return settle(Complete);
    if (!news.failure)
        return;
    if (!news.target.isEmpty() && m_redirects++ < mostRedirects) {
        const QUrl url = m_url.resolved(news.target);
        if (url.scheme() == m_url.scheme() || url.scheme() == u"https") {
            m_transfer.reset();
            ask(url);
            return;
        }
    }
    m_refusal = news.refusal;
    m_failure = news.failure;
    settle(Broken);
}

void MediaDownload::breakOff(const TransportException &failure)
{
    if (m_state == Complete || m_state == Broken)
        return;
    if (m_transfer)
        QMetaObject::invokeMethod(m_transfer.get(), &MediaTransfer::stop);
    m_failure = std::make_exception_ptr(failure);
    settle(Broken);
}

void MediaDownload::breakOffSilent()
{
    breakOff(TransportException(TransportException::TimedOut, "The service did not answer in time"));
}

void MediaDownload::settle(State state)
{
    m_state = state;
    m_silence.stop();
    if (state == Complete)
        m_size = m_end;
    emit advanced();
}
