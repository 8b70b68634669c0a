#include "bytes.h"

namespace standin {

quint32 checksum(const QByteArray &data)
{
    quint32 sum = 0xffffffff;
    for (const char byte : data) {
        sum ^= quint8(byte);
        for (int bit = 0; bit < 8; ++bit)
            sum = (sum >> 1) ^ (sum & 1 ? 0xedb88320 : 0);
    }
    return ~sum;
}

QByteArray gzip(const QByteArray &data)
{
    const QByteArray packed = qCompress(data);          // four bytes of length, two of head, four of checksum at the end
    return QByteArray("\x1f\x8b\x08\0\0\0\0\0\0\xff", 10) + packed.mid(6, packed.size() - 10)
        + littleEndian(checksum(data)) + littleEndian(quint32(data.size()));
}

}
