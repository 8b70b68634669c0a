/*
 * Writes integers as bytes in a fixed order; the argument's type decides how many, so callers cast
 * first, as in quint32(data.size()).
 */
#pragma once

#include <QByteArray>
#include <QtEndian>

namespace standin {

template<typename Number>
QByteArray bigEndian(Number value)
{
    QByteArray bytes(sizeof value, 0);
    qToBigEndian(value, bytes.data());
    return bytes;
}

template<typename Number>
QByteArray littleEndian(Number value)
{
    QByteArray bytes(sizeof value, 0);
    qToLittleEndian(value, bytes.data());
    return bytes;
}

quint32 checksum(const QByteArray &data);       // CRC-32
QByteArray gzip(const QByteArray &data);

}
