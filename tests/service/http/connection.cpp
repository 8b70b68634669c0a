/*
 * Reads HTTP requests from a socket and writes their answers back, whole or with the breaks,
 * pauses and steps that a Delivery asks for. read() takes in a head, then its body, and signals
 * both; m_isAnswering then leaves later requests waiting in the socket until write() has sent the
 * answer and calls for read() again. send() writes the head and leaves the body to write(), which
 * goes on from m_sent whenever a timer or resume() calls it.
 */
#include "connection.h"

#include <QTimer>
#include <QUrl>

namespace standin {

namespace {

const qint64 largestHead = 64 * 1024;

// A status outside the table gets the word "Status".
QByteArray reason(int status)
{
    static const QHash<int, QByteArray> reasons{{200, "OK"}, {201, "Created"}, {204, "No Content"},
        {206, "Partial Content"}, {400, "Bad Request"}, {401, "Unauthorized"}, {403, "Forbidden"}, {404, "Not Found"},
        {409, "Conflict"}, {410, "Gone"}, {413, "Payload Too Large"}, {416, "Range Not Satisfiable"},
        {422, "Unprocessable Content"}, {429, "Too Many Requests"}, {500, "Internal Server Error"},
        {502, "Bad Gateway"}, {503, "Service Unavailable"}};
    return reasons.value(status, "Status");
}

}

Connection::Connection(QTcpSocket *socket, QObject *parent)
    : QObject(parent), m_socket(socket)
{
    socket->setParent(this);
    socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
    connect(socket, &QTcpSocket::readyRead, this, &Connection::read);
    // The connection goes away with its socket, so whoever keeps a pointer to it for later needs a
    // QPointer.
    connect(socket, &QTcpSocket::disconnected, this, &QObject::deleteLater);
}

void Connection::read()
{
    // Incomplete data ends the loop until the next readyRead. m_hasHead keeps a head from being
    // parsed twice while its body is still coming.
    while (!m_isAnswering && (m_hasHead || readHead()) && readBody()) {
        m_hasHead = false;
        // Set before the signal, because the answer may be sent while the signal is still being
        // handled.
        m_isAnswering = true;
        emit requestArrived(m_request);
    }
}

bool Connection::readHead()
{
    // Only peeked at: an incomplete head is looked at again from its start, and a WebSocket
    // request must stay in the socket.
    const QByteArray start = m_socket->peek(largestHead);
    const qsizetype end = start.indexOf("\r\n\r\n");
    if (end < 0)
        return false;
    QList<QByteArray> lines = start.left(end).split('\n');
    const QList<QByteArray> first = lines.takeFirst().trimmed().split(' ');
    m_request = {};
    for (const QByteArray &line : lines) {
        const qsizetype colon = line.indexOf(':');
        m_request.headers.insert(line.left(colon).trimmed().toLower(), line.mid(colon + 1).trimmed());
    }
    QUrl address = QUrl::fromEncoded(first.value(1));
    // QUrlQuery does not take "+" for a space, so "q=a+b" becomes "q=a%20b"; a real plus comes as
    // "%2B" and stays.
    address.setQuery(address.query(QUrl::FullyEncoded).replace('+', "%20"), QUrl::StrictMode);
    m_request.method = QString::fromLatin1(first.value(0));
    m_request.path = address.path(QUrl::FullyDecoded);
    m_request.query = QUrlQuery(address);
    // "/api/chats" becomes "/chats": four characters go, the second slash stays.
    m_request.isRest = m_request.path.startsWith(u"/api/");
    if (m_request.isRest)
        m_request.path.remove(0, 4);
    if (m_request.header("upgrade").toLower() == "websocket") {
        // The socket must be cut loose first, or deleteLater() would take it along as a child. The
        // false below ends the loop in read().
        m_socket->disconnect(this);
        m_socket->setParent(nullptr);
        emit socketWanted(m_socket, m_request);
        deleteLater();
        return false;
    }
    m_socket->skip(end + 4);

    // With neither header the size is 0 and the body is complete at once.
    m_bodySize = m_request.header("transfer-encoding").toLower() == "chunked"
        ? -1 : m_request.header("content-length").toLongLong();
    // Limit and rule are reset before headArrived, whose receiver may set both for this request.
    m_readLimit = -1;
    m_hasHead = true;
    rule = nullptr;
    emit headArrived(m_request);
    return true;
}

bool Connection::readBody()
{
    if (m_bodySize < 0)
        return readChunks();
    qint64 wanted = m_bodySize - m_request.body.size();
    // With 1000 bytes announced, a limit of 300 and 200 read, 100 more are taken and then none:
    // the body stays short of m_bodySize and requestArrived is not emitted.
    if (m_readLimit >= 0)
        wanted = qMin(wanted, m_readLimit - m_request.body.size());
    m_request.body += m_socket->read(qMin(wanted, m_socket->bytesAvailable()));       // Qt takes memory for all that it is asked for
    return m_request.body.size() == m_bodySize;
}

bool Connection::readChunks()
{
    for (;;) {
        const QByteArray ahead = m_socket->peek(m_socket->bytesAvailable());
        const qsizetype lineEnd = ahead.indexOf("\r\n");
        if (lineEnd < 0)
            return false;
        const qint64 size = ahead.left(lineEnd).split(';').first().trimmed().toLongLong(nullptr, 16);
        // A chunk is taken only when it is there with its closing line break: "5\r\nhello\r\n"
        // needs 1 + 2 + 5 + 2 = 10 bytes.
        if (ahead.size() < lineEnd + 2 + size + 2)
            return false;
        m_request.body += ahead.mid(lineEnd + 2, size);
        m_socket->skip(lineEnd + 2 + size + 2);
        if (size == 0)
            return true;
    }
}

void Connection::stopReadingAfter(qint64 bytes)
{
    m_readLimit = bytes;
    // To Qt 0 means no limit, hence at least 1. Both buffers are kept small so that unread bytes
    // soon fill them and the client can't send on.
    m_socket->setReadBufferSize(qMax<qint64>(1, bytes));
    m_socket->setSocketOption(QAbstractSocket::ReceiveBufferSizeSocketOption, 4096);
}

void Connection::send(const Answer &answer, const Delivery &delivery)
{
    m_delivery = delivery;
    m_body = delivery.isHeadOnly || answer.status == 204 ? QByteArray() : answer.body;
    m_sent = 0;

    QByteArray head = "HTTP/1.1 " + QByteArray::number(answer.status) + ' ' + reason(answer.status) + "\r\n";
    if (!answer.type.isEmpty())
        head += "Content-Type: " + answer.type + "\r\n";
    for (const auto &[name, value] : answer.headers)
        head += name + ": " + value + "\r\n";
    // The length is taken from answer.body, not m_body, so HEAD reports what GET would send.
    if (!delivery.isLengthKnown)
        head += "Transfer-Encoding: chunked\r\n";
    else if (answer.status != 204)
        head += "Content-Length: " + QByteArray::number(answer.body.size()) + "\r\n";
    m_socket->write(head + "\r\n");
    write();
}

void Connection::write()
{
    // With 1000 bytes, breakAfter 250 and step 100, the calls send up to 100, 200 and 250, then
    // disconnect. A break at or beyond the end of the body has no effect.
    const bool breaks = m_delivery.breakAfter >= 0 && m_delivery.breakAfter < m_body.size();
    qint64 end = breaks ? m_delivery.breakAfter : m_body.size();
    if (m_delivery.step > 0)
        end = qMin(end, m_sent + m_delivery.step);
    const bool pauses = m_delivery.pauseAfter >= 0 && m_delivery.pauseAfter < m_body.size()
        && end >= m_delivery.pauseAfter;
    if (pauses)
        end = m_delivery.pauseAfter;

    const QByteArray part = m_body.mid(m_sent, end - m_sent);
    // An empty chunk would mark the end of the body, so an empty part is not framed.
    if (!m_delivery.isLengthKnown && !part.isEmpty())
        m_socket->write(QByteArray::number(part.size(), 16) + "\r\n" + part + "\r\n");
    else
        m_socket->write(part);
    m_sent = end;

    // No timer is started here; resume() goes on from m_sent.
    if (pauses)
        return;
    if (breaks && m_sent == m_delivery.breakAfter)
        return m_socket->disconnectFromHost();
    if (m_sent < m_body.size()) {
        QTimer::singleShot(m_delivery.stepEvery, this, &Connection::write);
        return;
    }
    if (!m_delivery.isLengthKnown && !m_delivery.isHeadOnly)
        m_socket->write("0\r\n\r\n");
    m_body.clear();
    m_isAnswering = false;
    // Requests that came in meanwhile raise no new readyRead, so read() has to be called. It is
    // queued because send() may itself be running inside read().
    QMetaObject::invokeMethod(this, &Connection::read, Qt::QueuedConnection);
}

void Connection::resume()
{
    if (m_delivery.pauseAfter < 0)
        return;
    m_delivery.pauseAfter = -1;
    write();
}

void Connection::breakOff()
{
    // Promises 1000 bytes and sends none, so the client sees a body cut short.
    m_socket->write("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n");
    m_socket->disconnectFromHost();
}

}
