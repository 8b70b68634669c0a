/*
 * Unpacks gzip data in pieces of 64 KiB and stops once the result passes the limit, so it gathers
 * at most one piece more than allowed. The stream is closed before size and state are judged, as
 * both may throw.
 */
#include "gunzip.h"

#include <zlib.h>

#include <stdexcept>

QByteArray gunzip(const QByteArray &data, qsizetype mostBytes)
{
    // Added to the window bits, this makes zlib accept the gzip format alone.
    constexpr int gzipOnly = 16;
    z_stream stream{};
    if (inflateInit2(&stream, MAX_WBITS + gzipOnly) != Z_OK)
        throw std::runtime_error("gunzip: out of memory");
    stream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(data.constData()));
    stream.avail_in = uInt(data.size());

    QByteArray unpacked;
    QByteArray piece(64 * 1024, Qt::Uninitialized);
    int state = Z_OK;
    do {
        stream.next_out = reinterpret_cast<Bytef *>(piece.data());
        stream.avail_out = uInt(piece.size());
        state = inflate(&stream, Z_NO_FLUSH);
        unpacked.append(piece.constData(), piece.size() - qsizetype(stream.avail_out));
        // The reset gives Z_OK, so the loop goes on with the next one. Input that is cut off ends
        // the loop with Z_BUF_ERROR instead.
        if (state == Z_STREAM_END && stream.avail_in > 0)
            state = inflateReset(&stream);              // gzip files may follow each other
    } while (state == Z_OK && unpacked.size() <= mostBytes);
    inflateEnd(&stream);
    // Asked before the state, which may still be Z_OK when the limit ended the loop.
    if (unpacked.size() > mostBytes)
        throw std::runtime_error("gunzip: too long");
    if (state != Z_STREAM_END)
        throw std::runtime_error("gunzip: not valid gzip data");
    return unpacked;
}
