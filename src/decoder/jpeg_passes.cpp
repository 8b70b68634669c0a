#include "jpeg_passes.h"

#include <QIODevice>
#include <QtEndian>

namespace {

constexpr qint64 blockSize = 1 << 14;
constexpr qsizetype headSize = 10;          // of a part: as far as the number of its colours

// Where the next part begins; -1: not in here. What lies before it is the picture itself.
qsizetype partIn(const QByteArray &block, qsizetype from)
{
    for (qsizetype at = from; (at = block.indexOf('\xFF', at)) >= 0 && at + headSize <= block.size(); ++at) {
        const auto kind = uchar(block[at + 1]);
        if (kind >= 0xC0 && kind != 0xFF && (kind < 0xD0 || kind > 0xD8))
            return at;
    }
    return -1;
}

} // namespace

int jpegPasses(QIODevice &jpeg)
{
    int passes = 0, colors = 0;
    QByteArray block;
    qint64 begin = 0, place = 2;            // of the block, and in the file
    while (passes <= mostJpegPasses) {
        if (place + headSize > begin + block.size()) {
            if (!jpeg.seek(place))
                return std::max(passes, 2);
            block = jpeg.read(blockSize);
            begin = place;
        }
        const qsizetype part = partIn(block, place - begin);
        if (part < 0 && block.size() == blockSize) {
            place = begin + blockSize - headSize + 1;
            continue;
        }
        const uchar kind = part < 0 ? 0xD9 : uchar(block[part + 1]);
        if (kind == 0xD9)                   // its end
            return std::max(passes, 2);
        const bool isFrame = kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC, isPass = kind == 0xDA;
        if (isFrame)
            colors = kind <= 0xC1 ? uchar(block[part + 9]) : 0;
        if (isPass && passes == 0 && colors > 0 && uchar(block[part + 4]) == colors)
            return 1;
        passes += isPass;
        place = begin + part + 2 + qFromBigEndian<quint16>(block.constData() + part + 2);
    }
    return passes;
}
