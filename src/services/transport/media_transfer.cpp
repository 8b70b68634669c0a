#include "media_transfer.h"

#include "api_exception.h"
#include "config/api_config.h"
#include "platform/disk_error.h"
#include "utils/utc.h"

#include <QLocale>

namespace {

constexpr qint64 longestRefusal = 1 << 20;  // what comes with an answer that is no file
const TransportException tooLarge(TransportException::BadAnswer, "The file is too large");
const TransportException pageInstead(TransportException::BadAnswer, "A page came in the place of the file");

std::optional<qint64> sizeIn(const QNetworkReply &reply, qint64 begin)
{
    bool isNumber = false;
    const qint64 length = reply.rawHeader("Content-Length").toLongLong(&isNumber);
    return isNumber ? std::optional(begin + length) : std::nullopt;
}

} // namespace

MediaTransfer::MediaTransfer(const MediaSource &source, qint64 begin)
    : m_network(source.network), m_folder(source.folder), m_kind(source.kind), m_mostBytes(mostBytes(source.kind, source.url)),
      m_canBeEmpty(source.canBeEmpty), m_isReadMeanwhile(source.isReadMeanwhile), m_begin(begin),
      m_service(ApiConfig::current().storageUrl)
{
    m_news.end = m_told.end = begin;
    moveToThread(m_network->thread());
}

MediaTransfer::~MediaTransfer()
{
    stop();
    if (m_news.isWhole && !m_news.path.isEmpty())
        QFile::remove(m_news.path);         // unless somebody has moved it to its place
}

MediaTransfer::News MediaTransfer::news()
{
    const QMutexLocker lock(&m_lock);
    m_isAnnounced = false;
    return m_told;
}

void MediaTransfer::tell()
{
    QMutexLocker lock(&m_lock);
    m_told = m_news;
    const bool isAnnounced = std::exchange(m_isAnnounced, true);
    lock.unlock();
    if (!isAnnounced)
        emit changed();
}

void MediaTransfer::start(const QNetworkRequest &request)
{
    m_reply = m_network->get(request);
    connect(m_reply, &QNetworkReply::readyRead, this, &MediaTransfer::receive);
    connect(m_reply, &QNetworkReply::finished, this, &MediaTransfer::finish);
}

void MediaTransfer::stop()
{
    m_isOver = true;
    if (m_reply) {
        m_reply->disconnect(this);
        m_reply->abort();
        m_reply->deleteLater();
    }
}

// True once the service has begun to send what was asked for.
bool MediaTransfer::isAnswered()
{
    if (m_isOver || m_file)
        return !m_isOver;
    const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status != (m_begin > 0 ? 206 : 200))
        return false;
    if (m_kind != DownloadKind::File && isPageOfTheService()) {
        breakOff(pageInstead);
        return false;
    }
    m_file.emplace(m_folder + "/stream-XXXXXX.part");
    if (!m_file->open()) {
        breakOff(DiskError(*m_file));
        return false;
    }
    m_news.size = sizeIn(*m_reply, m_begin);
    if (m_news.size > m_mostBytes) {
        breakOff(tooLarge);
        return false;
    }
    readValidity();
    if (m_isReadMeanwhile)
        m_news.path = m_file->fileName();
    return true;
}

// A page that says what is wrong with the service may come with status 200, too.
bool MediaTransfer::isPageOfTheService() const
{
    return m_reply->rawHeader("Content-Type").trimmed().toLower().startsWith("text/html") && haveSameOrigin(m_reply->url(), m_service);
}

void MediaTransfer::readValidity()
{
    static const QRegularExpression maxAge("max-age=(\\d+)");
    const QString rules = QString::fromLatin1(m_reply->rawHeader("Cache-Control")).toLower();
    if (rules.contains("no-cache") || rules.contains("no-store")) {
        m_news.validSeconds = 0;
    } else if (const auto age = maxAge.match(rules); age.hasMatch()) {
        m_news.validSeconds = age.captured(1).toLongLong();
    } else {
        const QString date = QString::fromLatin1(m_reply->rawHeader("Expires"));
        const QDateTime expiry = QLocale::c().toDateTime(date, "ddd, dd MMM yyyy hh:mm:ss 'GMT'");
        if (expiry.isValid())
            m_news.validUntil = QDateTime(expiry.date(), expiry.time(), utc);
    }
}

void MediaTransfer::receive()
{
    if (!isAnswered()) {
        if (m_reply && m_reply->bytesAvailable() > longestRefusal)
            breakOff(tooLarge);
        return;                             // the file has yet to begin
    }
    const QByteArray bytes = m_reply->readAll();
    if (m_news.end + bytes.size() > m_mostBytes)
        return breakOff(tooLarge);
    const auto write = [&] { return m_file->write(bytes) == bytes.size() && m_file->flush(); };
    if (!write()) {
        write();                            // a part had found room: only the next try tells why the rest didn't
        return breakOff(DiskError(*m_file));
    }
    m_news.end += bytes.size();
    tell();
}

void MediaTransfer::finish()
{
    if (m_reply->bytesAvailable() > 0 || m_canBeEmpty)
        receive();
    if (m_isOver)
        return;
    const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (!m_file && status / 100 == 3)
        m_news.target = m_reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
    if (!m_file && status != 200)
        m_news.refusal = status;
    if (m_news.refusal > 0)
        return breakOff(ApiException(QStringLiteral("HTTP %1").arg(m_news.refusal), m_news.refusal));
    const bool isCutShort = m_file && m_news.end < m_news.size.value_or(m_news.end);     // not every break is an error to Qt
    if (isCutShort || m_reply->error() != QNetworkReply::NoError)
        return breakOff(TransportException(TransportException::Closed, m_reply->errorString()));
    const bool hasContent = m_file && (m_news.end > m_begin || m_canBeEmpty);
    if (!hasContent || m_news.end != m_news.size.value_or(m_news.end))
        return breakOff(TransportException(TransportException::BadAnswer, "The file came without its content"));
    m_news.path = m_file->fileName();
    m_news.isWhole = true;
    m_file->setAutoRemove(false);
    m_file.reset();                         // close() would keep it open for writing: no installer starts then
    stop();
    tell();
}

template<typename Failure>
void MediaTransfer::breakOff(const Failure &failure)
{
    if (m_isOver)
        return;
    m_news.failure = std::make_exception_ptr(failure);
    stop();
    tell();
}
