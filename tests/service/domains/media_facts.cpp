/*
 * Reads width, height and duration straight from the bytes of a PNG, JPEG or MP4 file, whose kind
 * is told by its first bytes; a file of another kind leaves zeros.
 */
#include "media_facts.h"

namespace standin {

namespace {

// Big-endian: the bytes 01 90 give 1 * 256 + 144 = 400.
qint64 number(const QByteArray &data, qsizetype at, int bytes)
{
    qint64 value = 0;
    for (int i = 0; i < bytes; ++i)
        value = value << 8 | quint8(data.at(at + i));
    return value;
}

MediaFacts jpegFacts(const QByteArray &file)
{
    // A segment's length counts its own two bytes but not the two of the mark: one at 2 with
    // length 16 is followed by one at 20.
    for (qsizetype at = 2; at + 9 < file.size() && quint8(file[at]) == 0xff; at += 2 + number(file, at + 2, 2)) {
        const int mark = quint8(file[at + 1]);
        // c4, c8 and cc lie in this range without being frame headers, so no size is read from
        // them.
        if (mark >= 0xc0 && mark <= 0xcf && mark != 0xc4 && mark != 0xc8 && mark != 0xcc)
            return {int(number(file, at + 7, 2)), int(number(file, at + 5, 2)), 0};
    }
    return {};
}

// Walks the boxes of an MP4 file: "moov" and "trak" hold others, "mvhd" has the duration, "tkhd" the size of a track.
void readBoxes(const QByteArray &data, MediaFacts &facts)
{
    for (qsizetype at = 0; at + 8 <= data.size();) {
        const qint64 size = number(data, at, 4);
        if (size < 8 || at + size > data.size())
            return;
        const QByteArray name = data.mid(at + 4, 4), content = data.mid(at + 8, size - 8);
        if (name == "moov" || name == "trak") {
            readBoxes(content, facts);
        } else if (name == "mvhd" && content.size() >= 32) {
            const bool isLong = content[0] == 1;
            const qint64 scale = number(content, isLong ? 20 : 12, 4);
            const qint64 duration = isLong ? number(content, 24, 8) : number(content, 16, 4);
            // Rounds to the nearest second: 2500 at a scale of 1000 gives 3.
            facts.seconds = scale == 0 ? 0 : int((duration + scale / 2) / scale);
        } else if (name == "tkhd" && content.size() >= 84 && facts.width == 0) {
            // Sizes are 16.16 fixed point, so the first two bytes are the whole pixels. A track of
            // width 0, such as sound, leaves room for a later one.
            facts.width = int(number(content, content.size() - 8, 2));
            facts.height = int(number(content, content.size() - 4, 2));
        }
        at += size;
    }
}

}

MediaFacts mediaFacts(const QByteArray &file)
{
    MediaFacts facts;
    if (file.startsWith("\x89PNG") && file.size() > 24)
        facts = {int(number(file, 16, 4)), int(number(file, 20, 4)), 0};
    else if (file.startsWith("\xff\xd8"))
        facts = jpegFacts(file);
    else if (file.mid(4, 4) == "ftyp")
        readBoxes(file, facts);
    return facts;
}

}
