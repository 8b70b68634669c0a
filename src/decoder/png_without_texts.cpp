#include "png_without_texts.h"

#include <QtEndian>

namespace {

constexpr qint64 signatureSize = 8, frameSize = 12;         // of a part: its length, its name, and a checksum at its end

struct Part
{
    QByteArray name;                        // "IEND" also where the file ends without one
    qint64 size;
};

Part nextPart(QIODevice &png)
{
    const QByteArray head = png.peek(8);
    if (head.size() < 8)
        return {"IEND", 0};
    return {head.last(4), frameSize + qFromBigEndian<quint32>(head.constData())};
}

bool isText(const Part &part)
{
    return part.name == "tEXt" || part.name == "zTXt" || part.name == "iTXt";
}

} // namespace

PngWithoutTexts::PngWithoutTexts(QIODevice &png) : m_png(png), m_left(signatureSize)
{
    m_end.setData(QByteArray::fromHex("00000000" "49454e44" "ae426082"));
    m_end.open(ReadOnly);
    open(ReadOnly | Unbuffered);
}

void PngWithoutTexts::beginPart()
{
    Part part = nextPart(m_png);
    for (; isText(part); part = nextPart(m_png))
        m_png.skip(part.size);
    m_left = part.size;
    if (part.name != "IEND")
        return;
    m_source = &m_end;
    m_left = m_end.size();
}

qint64 PngWithoutTexts::readData(char *data, qint64 most)
{
    if (m_left == 0 && m_source != &m_end)
        beginPart();
    const qint64 size = m_source->read(data, std::min(most, m_left));
    if (size <= 0)
        return -1;
    m_left -= size;
    return size;
}

bool hasPackedTexts(QIODevice &png)
{
    constexpr int mostParts = 10'000;
    constexpr qsizetype longestKey = 79;
    png.skip(signatureSize);
    for (int count = 0; count < mostParts; ++count) {
        const Part part = nextPart(png);
        if (part.name == "IEND")
            return false;
        const QByteArray text = part.name == "iTXt" ? png.peek(8 + longestKey + 2).mid(8) : QByteArray();
        if (part.name == "zTXt" || text.mid(text.indexOf('\0') + 1).startsWith('\1'))
            return true;
        png.skip(part.size);
    }
    return true;
}
