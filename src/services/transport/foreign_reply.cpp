#include "foreign_reply.h"

#include "download_rules.h"

#include <QNetworkProxy>

#include <linux/tcp.h>
#include <netinet/in.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

using namespace Qt::StringLiterals;

static constexpr size_t longestHead = 16 << 10;
static constexpr qint64 longestRest = 1 << 20;              // of what is no content

// So much has been read there, whatever it was.
static qint64 readFrom(curl_socket_t socket)
{
    tcp_info info{};
    socklen_t size = sizeof info;
    int waiting = 0;
    getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &size);
    ioctl(socket, FIONREAD, &waiting);
    return qint64(info.tcpi_bytes_received) - waiting;
}

ForeignReply::ForeignReply(const QNetworkRequest &request, QObject *parent) : QNetworkReply(parent)
{
    setRequest(request);
    setUrl(request.url());
    setOperation(QNetworkAccessManager::GetOperation);
    open(ReadOnly);
    for (const QByteArray &name : request.rawHeaderList())
        m_headers = m_curl.slist_append(m_headers, name + ": " + request.rawHeader(name));

    const auto set = [this](CURLoption option, auto value) { m_curl.easy_setopt(m_transfer, option, value); };
    set(CURLOPT_URL, url().toEncoded(QUrl::RemoveUserInfo).constData());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    set(CURLOPT_USERAGENT, "Mozilla/5.0");
    set(CURLOPT_HTTPHEADER, m_headers);
    set(CURLOPT_CONNECTTIMEOUT, 20L);                       // of which each address gets its part
    if (m_curl.version_info(CURLVERSION_NOW)->capath)
        set(CURLOPT_CAINFO, nullptr);                       // the folder has them, too, and takes a tenth of the time
    set(CURLOPT_NOSIGNAL, 1L);                              // there are other threads
    set(CURLOPT_QUICK_EXIT, 1L);                            // else whoever ends it waits for a name server that hangs
    set(CURLOPT_OPENSOCKETFUNCTION, +[](void *, curlsocktype, curl_sockaddr *place) {
        return socket(place->family, place->socktype | SOCK_CLOEXEC, place->protocol);      // other programs would get it, too
    });
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_HEADERFUNCTION, +[](char *line, size_t, size_t size, ForeignReply *self) {
        return self->takeHead({line, int(size)});
    });
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_WRITEFUNCTION, +[](char *data, size_t, size_t size, ForeignReply *self) {
        self->m_content.append(data, qsizetype(size));
        self->m_contentSize += qint64(size);
        return size;
    });
    chooseWay();

    m_curl.multi_setopt(m_connections, CURLMOPT_SOCKETDATA, this);
    m_curl.multi_setopt(m_connections, CURLMOPT_SOCKETFUNCTION, +[](CURL *, curl_socket_t socket, int events, ForeignReply *self, void *) {
        self->watch(socket, events);
        return 0;
    });
    m_curl.multi_setopt(m_connections, CURLMOPT_TIMERDATA, this);
    m_curl.multi_setopt(m_connections, CURLMOPT_TIMERFUNCTION, +[](CURLM *, long delay, ForeignReply *self) {
        delay < 0 ? self->m_next.stop() : self->m_next.start(int(delay));
        return 0;
    });
    m_next.setSingleShot(true);
    m_next.callOnTimeout(this, [this] { goOn(); });
    m_curl.multi_add_handle(m_connections, m_transfer);     // it begins with the timer: nobody listens yet
}

ForeignReply::~ForeignReply()
{
    m_curl.multi_remove_handle(m_connections, m_transfer);
    m_curl.easy_cleanup(m_transfer);
    m_curl.multi_cleanup(m_connections);
    m_curl.slist_free_all(m_headers);
    m_curl.slist_free_all(m_addresses);
}

// To the addresses that were judged: looked up once more the name could lead elsewhere. Proxies for the web want the name alone.
void ForeignReply::chooseWay()
{
    const QNetworkProxy proxy = QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(url())).value(0);
    const QByteArray judged = request().attribute(foreignHost).toByteArray();
    QUrl way;
    if (proxy.type() == QNetworkProxy::NoProxy) {
        const QByteArray port = QByteArray::number(url().port(url().scheme() == u"https" ? 443 : 80));
        m_addresses = m_curl.slist_append(nullptr, "*:" + port + ':' + judged);
        m_curl.easy_setopt(m_transfer, CURLOPT_RESOLVE, m_addresses);
    } else {
        const bool isForAll = proxy.type() == QNetworkProxy::Socks5Proxy;
        if (isForAll && !judged.isEmpty()) {
            QByteArrayList addresses = judged.split(',');   // of which it may reach IPv4 alone
            std::stable_partition(addresses.begin(), addresses.end(), [](const QByteArray &address) { return !address.contains(':'); });
            m_addresses = m_curl.slist_append(nullptr, "::[" + addresses.first() + "]:");
            m_curl.easy_setopt(m_transfer, CURLOPT_CONNECT_TO, m_addresses);
        }
        way.setScheme(isForAll ? "socks5h" : "http");
        way.setHost(proxy.hostName());
        way.setPort(proxy.port());
        way.setUserName(proxy.user());
        way.setPassword(proxy.password());
    }
    m_curl.easy_setopt(m_transfer, CURLOPT_PROXY, way.toEncoded().constData());
    m_curl.easy_setopt(m_transfer, CURLOPT_NOPROXY, "");    // else the environment has a say, too
}

void ForeignReply::watch(curl_socket_t socket, int events)
{
    const auto follow = [&](QSocketNotifier::Type type, int event) {
        const auto [place, isNew] = m_watched.try_emplace({socket, type}, socket, type);
        place->second.setEnabled(events & event);
        if (isNew)
            connect(&place->second, &QSocketNotifier::activated, this, [=, this] { goOn(socket, event); });
    };
    follow(QSocketNotifier::Read, CURL_POLL_IN);
    follow(QSocketNotifier::Write, CURL_POLL_OUT);
}

void ForeignReply::goOn(curl_socket_t socket, int event)
{
    // Anything may stand behind a chunk's length, without end.
    if (event == CURL_POLL_IN && readFrom(socket) > longestRest + 2 * m_contentSize && !isFinished())
        return end(ProtocolFailure, QStringLiteral("The answer brings next to nothing"));
    int count;
    m_curl.multi_socket_action(m_connections, socket, event, &count);
    if (!m_content.isEmpty())
        emit readyRead();
    const CURLMsg *over = m_curl.multi_info_read(m_connections, &count);
    if (!over || isFinished())
        return;
    const CURLcode result = over->data.result;
    const bool hasHead = attribute(QNetworkRequest::HttpStatusCodeAttribute).isValid();
    const bool isClosed = result == CURLE_GOT_NOTHING || result == CURLE_PARTIAL_FILE;
    end(result == CURLE_OK && hasHead ? NoError : isClosed ? RemoteHostClosedError : ProtocolFailure, m_curl.easy_strerror(result));
}

size_t ForeignReply::takeHead(QLatin1StringView line)
{
    constexpr auto packing = "Transfer-Encoding:"_L1;
    const size_t size = line.size();
    m_headSize += size;
    if (m_headSize > longestHead)
        return 0;
    // Curl unpacks whatever is named there, unasked and all at once: 500 bytes become gigabytes.
    if (line.startsWith(packing, Qt::CaseInsensitive)
        && line.sliced(packing.size()).trimmed().compare("chunked"_L1, Qt::CaseInsensitive) != 0)
        return 0;
    if (size > 2)                                           // the last line is empty
        return size;
    long status = 0;
    m_curl.easy_getinfo(m_transfer, CURLINFO_RESPONSE_CODE, &status);
    if (status / 100 == 1)                                  // the answer is still to come
        return size;
    setAttribute(QNetworkRequest::HttpStatusCodeAttribute, int(status));
    for (curl_header *header = nullptr; (header = m_curl.easy_nextheader(m_transfer, CURLH_HEADER, -1, header));)
        setRawHeader(header->name, header->value);
    if (hasRawHeader("Location"))
        setAttribute(QNetworkRequest::RedirectionTargetAttribute, QUrl::fromEncoded(rawHeader("Location")));
    return size;
}

void ForeignReply::abort()
{
    if (!isFinished())
        end(OperationCanceledError, QStringLiteral("Operation canceled"));
}

qint64 ForeignReply::readData(char *data, qint64 most)
{
    const qsizetype size = std::min(qsizetype(most), m_content.size());
    std::copy_n(m_content.constData(), size, data);
    m_content.remove(0, size);
    return size == 0 && isFinished() ? -1 : size;
}

void ForeignReply::end(NetworkError error, const QString &text)
{
    m_curl.multi_remove_handle(m_connections, m_transfer);
    setError(error, text);
    setFinished(true);
    emit finished();
}
