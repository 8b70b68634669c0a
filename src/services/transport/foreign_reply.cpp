#include "foreign_reply.h"

#include <QNetworkProxy>

static constexpr qsizetype longestHead = 16 << 10;

ForeignReply::ForeignReply(const QNetworkRequest &request, QObject *parent) : QNetworkReply(parent)
{
    setRequest(request);
    setUrl(request.url());
    setOperation(QNetworkAccessManager::GetOperation);
    open(ReadOnly);
    connect(&m_socket, &QSslSocket::readyRead, this, &ForeignReply::read);
    connect(&m_socket, &QSslSocket::errorOccurred, this, &ForeignReply::onSocketError);
    QMetaObject::invokeMethod(this, &ForeignReply::ask, Qt::QueuedConnection);      // nobody listens yet
}

void ForeignReply::ask()
{
    QUrl address = url();
    address.setUserInfo(QString());
    if (address.path().isEmpty())
        address.setPath(QStringLiteral("/"));
    const bool isSecret = address.scheme() == QLatin1String("https");
    const QNetworkProxy proxy = QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(address)).value(0);
    const bool isByProxy = !isSecret && (proxy.type() == QNetworkProxy::HttpProxy || proxy.type() == QNetworkProxy::HttpCachingProxy);
    QUrl::FormattingOptions leftOut = QUrl::RemoveFragment;
    if (!isByProxy)                                         // which needs the whole address
        leftOut |= QUrl::RemoveScheme | QUrl::RemoveAuthority;
    QByteArray head = "GET " + address.toEncoded(leftOut) + " HTTP/1.1\r\nConnection: close\r\nUser-Agent: Mozilla/5.0\r\nAccept: */*\r\n";
    if (!request().hasRawHeader("Host"))
        head += "Host: " + address.authority(QUrl::FullyEncoded).toLatin1() + "\r\n";
    if (isByProxy && !proxy.user().isEmpty())
        head += "Proxy-Authorization: Basic " + (proxy.user() + u':' + proxy.password()).toUtf8().toBase64() + "\r\n";
    for (const QByteArray &name : request().rawHeaderList())
        head += name + ": " + request().rawHeader(name) + "\r\n";
    connect(&m_socket, isSecret ? &QSslSocket::encrypted : &QSslSocket::connected, this, [this, head] { m_socket.write(head + "\r\n"); });
    m_socket.setProxy(isByProxy ? QNetworkProxy::NoProxy : proxy);
    if (isSecret)
        m_socket.connectToHostEncrypted(address.host(), quint16(address.port(443)));
    else if (isByProxy)
        m_socket.connectToHost(proxy.hostName(), proxy.port());
    else
        m_socket.connectToHost(address.host(), quint16(address.port(80)));
}

void ForeignReply::abort()
{
    if (!isFinished())
        fail(OperationCanceledError, QStringLiteral("Operation canceled"));
}

qint64 ForeignReply::readData(char *data, qint64 most)
{
    const qsizetype size = std::min(qsizetype(most), m_content.size());
    std::copy_n(m_content.constData(), size, data);
    m_content.remove(0, size);
    return size == 0 && isFinished() ? -1 : size;
}

void ForeignReply::read()
{
    m_received += m_socket.readAll();
    while (!m_hasHead) {
        if (!readHead())
            return;
    }
    const qsizetype before = m_content.size();
    readContent();
    if (m_content.size() > before)
        emit readyRead();
    if (m_left == 0 && !m_isChunked && !isFinished())
        end();
}

// False when there is none, or none that ends.
bool ForeignReply::readHead()
{
    const qsizetype length = m_received.indexOf("\r\n\r\n");
    if (length > longestHead || (length < 0 && m_received.size() > longestHead)) {
        fail(ProtocolFailure, QStringLiteral("The head of the answer is too long"));
        return false;
    }
    if (length < 0)
        return false;
    QList<QByteArray> lines = m_received.left(length).split('\n');
    m_received.remove(0, length + 4);
    const int status = lines.takeFirst().split(' ').value(1).toInt();
    if (status / 100 == 1)                                  // the answer is still to come
        return true;
    for (const QByteArray &line : lines) {
        const qsizetype colon = line.indexOf(':');
        if (colon > 0)
            setRawHeader(line.left(colon), line.mid(colon + 1).trimmed());
    }
    setAttribute(QNetworkRequest::HttpStatusCodeAttribute, status);
    if (hasRawHeader("Location"))
        setAttribute(QNetworkRequest::RedirectionTargetAttribute, QUrl::fromEncoded(rawHeader("Location")));
    m_hasHead = true;
    m_isChunked = rawHeader("Transfer-Encoding").toLower().contains("chunked");
    bool isKnown = false;
    const qint64 size = rawHeader("Content-Length").toLongLong(&isKnown);
    m_left = isKnown && size >= 0 ? size : -1;
    if (m_isChunked || status == 204 || status == 304)      // a chunk's length comes first, or nothing at all
        m_left = 0;
    return true;
}

void ForeignReply::readContent()
{
    if (m_isChunked)
        readChunks();
    else
        takeContent();
}

void ForeignReply::takeContent()
{
    const qsizetype size = m_left < 0 ? m_received.size() : std::min(qsizetype(m_left), m_received.size());
    m_content += m_received.left(size);
    m_received.remove(0, size);
    if (m_left > 0)
        m_left -= size;
}

void ForeignReply::readChunks()
{
    constexpr qsizetype longestLine = 1000;
    while (m_isChunked) {
        takeContent();
        if (m_left > 0)
            return;                                         // more is to come
        const qsizetype length = m_received.indexOf("\r\n");
        if (length < 0 && m_received.size() <= longestLine)
            return;
        const QByteArray line = m_received.left(length);
        m_received.remove(0, length + 2);
        if (length == 0)                                    // behind each chunk
            continue;
        bool isNumber = false;
        m_left = line.split(';').first().trimmed().toLongLong(&isNumber, 16);
        if (!isNumber || m_left < 0)                        // as without an end of the line
            return fail(ProtocolFailure, QStringLiteral("The answer is garbled"));
        m_isChunked = m_left > 0;                           // else that was the last one
    }
}

void ForeignReply::onSocketError(QAbstractSocket::SocketError error)
{
    if (isFinished())
        return;
    const QString text = m_socket.errorString();
    if (error == QAbstractSocket::RemoteHostClosedError)
        read();                                             // what has come before it
    if (isFinished())
        return;
    if (error == QAbstractSocket::RemoteHostClosedError && m_hasHead && m_left < 0)
        end();
    else
        fail(RemoteHostClosedError, text);
}

void ForeignReply::fail(NetworkError error, const QString &text)
{
    setError(error, text);
    end();
}

void ForeignReply::end()
{
    setFinished(true);
    m_socket.disconnect(this);
    m_socket.abort();
    emit finished();
}
