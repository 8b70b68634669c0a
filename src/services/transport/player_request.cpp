#include "player_request.h"

#include <QUrlQuery>

#include <limits>

namespace {

constexpr qint64 longestHead = 16 * 1024;
constexpr milliseconds slowestHead = std::chrono::seconds(5);
constexpr qint64 pieceSize = 128 * 1024;
constexpr qint64 mostBuffered = 512 * 1024;
constexpr qint64 farAhead = 2 * 1024 * 1024;
constexpr qint64 untilTheEnd = std::numeric_limits<qint64>::max();

QByteArray field(const QByteArray &head, const QByteArray &name)
{
    for (const QByteArray &line : head.split('\n')) {
        const int colon = line.indexOf(':');
        if (colon > 0 && line.left(colon).compare(name, Qt::CaseInsensitive) == 0)
            return line.mid(colon + 1).trimmed();
    }
    return {};
}

} // namespace

PlayerRequest::PlayerRequest(QTcpSocket *socket, QObject *parent) : QObject(parent), m_socket(socket)
{
    socket->setParent(this);
    connect(socket, &QTcpSocket::readyRead, this, &PlayerRequest::readHead);
    connect(socket, &QTcpSocket::bytesWritten, this, &PlayerRequest::send);
    connect(socket, &QTcpSocket::disconnected, this, &QObject::deleteLater);
    m_patience.start(slowestHead, [socket] { socket->abort(); });
}

QString PlayerRequest::key() const
{
    return QUrlQuery(m_target).queryItemValue("key", QUrl::FullyDecoded);
}

void PlayerRequest::readHead()
{
    if (!m_target.isEmpty())
        return;
    m_head += m_socket->read(longestHead);
    if (!m_head.contains("\r\n\r\n")) {
        if (m_head.size() >= longestHead)
            m_socket->abort();
        return;
    }
    m_patience.stop();
    const auto words = m_head.left(m_head.indexOf('\r')).split(' ');
    m_target = QUrl::fromEncoded("http://127.0.0.1" + words.value(1));
    if (words.size() != 3 || !m_target.isValid())
        return refuse(400);
    m_isHeadOnly = words[0] == "HEAD";
    if (!m_isHeadOnly && words[0] != "GET")
        return refuse(405);
    m_range = ByteRange::read(field(m_head, "Range"));
    emit asked();
}

void PlayerRequest::refuse(int status)
{
    writeHead(status, "Content-Length: 0\r\n");
    m_socket->disconnectFromHost();
}

void PlayerRequest::serve(const QString &file)
{
    m_file.setFileName(file);
    if (!m_file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        return refuse(404);
    m_available = m_file.size();
    begin(m_available);
}

void PlayerRequest::serve(MediaDownload *download)
{
    m_download = download;
    connect(download, &MediaDownload::advanced, this, &PlayerRequest::advance);
    advance();
}

// The download has more, or has ended.
void PlayerRequest::advance()
{
    const auto state = m_download->state();
    if (state == MediaDownload::Broken) {
        if (m_hasBegun)
            m_socket->abort();              // the player sees that its stream broke
        else
            refuse(m_download->refusal() / 100 == 4 ? m_download->refusal() : 502);
        return;
    }
    if (state == MediaDownload::Asked)
        return;
    if (!m_file.isOpen()) {                 // at once: when it is complete the cache takes the file away
        m_file.setFileName(m_download->path());
        if (!m_file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
            return refuse(502);
    }
    m_available = m_download->end();
    if (!m_hasBegun)
        return begin(m_download->size());
    if (state == MediaDownload::Complete && m_left > m_available - m_position)
        m_left = m_available - m_position;
    send();
}

void PlayerRequest::begin(std::optional<qint64> size)
{
    if (!size && m_range && !m_range->isWhole())
        return;                             // which bytes are meant shows when the file is complete
    m_hasBegun = true;

    if (!size) {
        m_left = untilTheEnd;
        writeHead(200, {});
    } else if (const auto part = m_range ? m_range->within(*size) : ByteRange::Part{0, *size}) {
        m_position = part->begin;
        m_left = part->length;
        QByteArray fields = "Accept-Ranges: bytes\r\nContent-Length: " + QByteArray::number(m_left) + "\r\n";
        if (m_range) {
            fields += "Content-Range: bytes " + QByteArray::number(m_position) + '-'
                + QByteArray::number(m_position + m_left - 1) + '/' + QByteArray::number(*size) + "\r\n";
        }
        writeHead(m_range ? 206 : 200, fields);
    } else {
        writeHead(416, "Content-Length: 0\r\nContent-Range: bytes */" + QByteArray::number(*size) + "\r\n");
    }
    if (m_isHeadOnly)
        m_left = 0;
    if (m_left > 0 && m_position > m_available + farAhead) {
        m_ahead = m_download->ahead(m_position, this);
        connect(m_ahead, &MediaDownload::advanced, this, &PlayerRequest::send);
    }
    send();
}

void PlayerRequest::send()
{
    if (!m_hasBegun)
        return;
    while (m_left > 0 && m_socket->bytesToWrite() < mostBuffered) {
        const QByteArray piece = readPiece();
        if (piece.isEmpty())
            return;
        m_socket->write(piece);
        m_position += piece.size();
        m_left -= piece.size();
    }
    if (m_left == 0)
        m_socket->disconnectFromHost();
}

// What can be read now from the current position on; empty when it has yet to arrive.
QByteArray PlayerRequest::readPiece()
{
    const bool isHere = m_position < m_available;
    if (!isHere && (!m_ahead || m_ahead->end() <= m_position))
        return {};
    if (!isHere && !m_aheadFile.isOpen()) {
        m_aheadFile.setFileName(m_ahead->path());
        if (!m_aheadFile.open(QIODevice::ReadOnly | QIODevice::Unbuffered)) {
            m_socket->abort();
            return {};
        }
    }
    QFile &file = isHere ? m_file : m_aheadFile;
    const qint64 begin = isHere ? 0 : m_ahead->begin();
    const qint64 end = isHere ? m_available : m_ahead->end();
    file.seek(m_position - begin);
    const QByteArray piece = file.read(std::min({pieceSize, m_left, end - m_position}));
    if (piece.isEmpty())
        m_socket->abort();                  // the file was taken away
    return piece;
}

void PlayerRequest::writeHead(int status, const QByteArray &fields)
{
    m_socket->write("HTTP/1.1 " + QByteArray::number(status)
                    + " \r\nContent-Type: video/mp4\r\nConnection: close\r\n" + fields + "\r\n");
}
