#include "media_download.h"

#include "api_exception.h"
#include "config/api_config.h"
#include "platform/disk_error.h"
#include "utils/debug_log_service.h"
#include "utils/deferred.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>

using namespace std::chrono_literals;

namespace {

constexpr milliseconds longestSilence = 30s;
constexpr int mostRedirects = 5;
constexpr qint64 longestRefusal = 1 << 20;  // what comes with an answer that is no file
const TransportException tooLarge(TransportException::BadAnswer, "The file is too large");
const TransportException pageInstead(TransportException::BadAnswer, "A page came in the place of the file");

std::optional<qint64> sizeIn(const QNetworkReply &reply, qint64 begin)
{
    bool isNumber = false;
    const qint64 length = reply.rawHeader("Content-Length").toLongLong(&isNumber);
    return isNumber ? std::optional(begin + length) : std::nullopt;
}

std::optional<QDateTime> validityIn(const QNetworkReply &reply)
{
    static const QRegularExpression maxAge("max-age=(\\d+)");
    const QString rules = QString::fromLatin1(reply.rawHeader("Cache-Control")).toLower();
    const QDateTime now = Clock::current().now();
    if (rules.contains("no-cache") || rules.contains("no-store"))
        return now;
    if (const auto age = maxAge.match(rules); age.hasMatch())
        return now.addSecs(age.captured(1).toLongLong());
    const QDateTime expiry = QLocale::c().toDateTime(QString::fromLatin1(reply.rawHeader("Expires")), "ddd, dd MMM yyyy hh:mm:ss 'GMT'");
    return expiry.isValid() ? std::optional(QDateTime(expiry.date(), expiry.time(), Qt::UTC)) : std::nullopt;
}

// A page that says what is wrong with the service may come with status 200, too.
bool isPageOfTheService(const QNetworkReply &reply, const QUrl &url)
{
    return reply.rawHeader("Content-Type").trimmed().toLower().startsWith("text/html")
        && haveSameOrigin(url, QUrl(ApiConfig::current().storageUrl));
}

} // namespace

MediaDownload::MediaDownload(const MediaSource &source, qint64 begin, QObject *parent)
    : QObject(parent), m_source(source), m_file(source.folder + "/stream-XXXXXX.part"), m_begin(begin), m_end(begin)
{
    ask(source.url);
}

MediaDownload::~MediaDownload()
{
    if (m_reply) {
        m_reply->disconnect(this);
        m_reply->abort();
        m_reply->deleteLater();
    }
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

MediaDownload *MediaDownload::ahead(qint64 begin, QObject *parent) const
{
    return new MediaDownload(m_source, begin, parent);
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

    m_reply = m_source.network->get(request);
    connect(m_reply, &QNetworkReply::readyRead, this, &MediaDownload::receive);
    connect(m_reply, &QNetworkReply::finished, this, &MediaDownload::finish);
}

// True once the service has begun to send what was asked for.
bool MediaDownload::isAnswered()
{
    if (m_state != Asked)
        return m_state == Arriving;
    const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status != (m_begin > 0 ? 206 : 200))
        return false;
    if (m_source.kind != DownloadKind::File && isPageOfTheService(*m_reply, m_url)) {
        breakOff(pageInstead);
        return false;
    }
    if (!m_file.open()) {
        breakOffUnwritten();
        return false;
    }
    m_size = sizeIn(*m_reply, m_begin);
    if (m_size > mostBytes(m_source.kind)) {
        breakOff(tooLarge);
        return false;
    }
    m_validUntil = validityIn(*m_reply);
    m_state = Arriving;
    return true;
}

void MediaDownload::receive()
{
    m_silence.start(longestSilence, [this] { breakOffSilent(); });
    if (!isAnswered()) {
        if (m_reply && m_reply->bytesAvailable() > longestRefusal)
            breakOff(tooLarge);
        return;
    }
    const QByteArray bytes = m_reply->readAll();
    if (m_end + bytes.size() > mostBytes(m_source.kind))
        return breakOff(tooLarge);
    if (m_file.write(bytes) != bytes.size() || !m_file.flush())
        return breakOffUnwritten();
    m_end += bytes.size();
    emit advanced();
}

void MediaDownload::finish()
{
    if (m_reply->bytesAvailable() > 0 || m_source.canBeEmpty)
        receive();
    if (m_state == Broken)
        return;
    const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    const QUrl target = m_reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
    if (m_state == Asked && status / 100 == 3 && !target.isEmpty() && m_redirects++ < mostRedirects) {
        const QUrl url = m_url.resolved(target);
        m_reply->deleteLater();
        if (url.scheme() == m_url.scheme() || url.scheme() == u"https") {
            ask(url);
            return;
        }
    }
    if (m_state == Asked && status != 200)
        m_refusal = status;
    if (m_refusal > 0)
        return breakOff(ApiException(QStringLiteral("HTTP %1").arg(m_refusal), m_refusal));
    const bool isCutShort = m_state == Arriving && m_end < m_size.value_or(m_end);       // not every break is an error to Qt
    if (isCutShort || m_reply->error() != QNetworkReply::NoError)
        return breakOff(TransportException(TransportException::Closed, m_reply->errorString()));
    const bool isWhole = m_state == Arriving && (m_end > m_begin || m_source.canBeEmpty) && m_end == m_size.value_or(m_end);
    if (!isWhole)
        return breakOff(TransportException(TransportException::BadAnswer, "The file came without its content"));
    settle(Complete);
}

template<typename Failure>
void MediaDownload::breakOff(const Failure &failure)
{
    if (m_state == Asked || m_state == Arriving)
        m_failure = std::make_exception_ptr(failure);
    settle(Broken);
}

void MediaDownload::breakOffSilent()
{
    breakOff(TransportException(TransportException::TimedOut, "The service did not answer in time"));
}

void MediaDownload::breakOffUnwritten()
{
    breakOff(DiskError(m_file));
}

void MediaDownload::settle(State state)
{
    if (m_state == Complete || m_state == Broken)
        return;
    m_state = state;
    m_silence.stop();
    if (m_reply) {
        m_reply->disconnect(this);
        m_reply->abort();
        m_reply->deleteLater();
    }
    if (state == Complete) {
        m_size = m_end;
        m_file.close();
    }
    emit advanced();
}
