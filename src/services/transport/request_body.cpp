#include "request_body.h"

#include "api_exception.h"

#include <QBuffer>
#include <QFile>

RequestBody::RequestBody(const QByteArray &bytes)
{
    open(ReadOnly | Unbuffered);
    if (!bytes.isEmpty())
        add(bytes);
}

void RequestBody::add(const QByteArray &bytes)
{
    auto buffer = std::make_unique<QBuffer>();
    buffer->setData(bytes);
    buffer->open(ReadOnly);
    add(std::move(buffer));
}

void RequestBody::addFile(const QString &path)
{
    auto file = std::make_unique<QFile>(path);
    if (!file->open(ReadOnly))
        throw UploadFileError(file->errorString());
    add(std::move(file));
}

void RequestBody::add(std::unique_ptr<QIODevice> source)
{
    const qint64 size = source->size();
    m_size += size;
    m_pieces.push_back({std::move(source), size});
}

qint64 RequestBody::readData(char *data, qint64 maxSize)
{
    while (!m_pieces.empty()) {
        Piece &piece = m_pieces.front();
        if (piece.left == 0) {
            m_pieces.pop_front();
            continue;
        }
        const qint64 count = piece.source->read(data, std::min(maxSize, piece.left));
        if (count <= 0)
            return -1;                              // the file was cut short: the request can't be completed
        piece.left -= count;
        return count;
    }
    return -1;
}
