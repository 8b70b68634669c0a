/*
 * Parses a Range header into an optional first and last byte and fits these to the real size of a
 * file.
 */
#include "byte_range.h"

#include <QRegularExpression>

std::optional<ByteRange> ByteRange::read(const QByteArray &header)
{
    static const QRegularExpression pattern("^\\s*bytes\\s*=\\s*(\\d*)\\s*-\\s*(\\d*)\\s*$",
                                            QRegularExpression::CaseInsensitiveOption);
    const auto match = pattern.match(QString::fromLatin1(header));
    if (!match.hasMatch())
        return {};
    const auto number = [&](int group) {
        bool isNumber = false;
        const qint64 value = match.captured(group).toLongLong(&isNumber);
        return isNumber ? std::optional(value) : std::nullopt;
    };
    const ByteRange range{number(1), number(2)};
    if ((!range.first && !range.last) || (range.first && range.last && *range.last < *range.first))
        return {};
    return range;
}

std::optional<ByteRange::Part> ByteRange::within(qint64 size) const
{
    // Needs at least one of the two set, as read() ensures. Of 1000 bytes, "-200" gives begin 800
    // and length 200, "900-1999" gives 900 and 100, and "1000-" gives none.
    const qint64 begin = first ? *first : std::max<qint64>(size - *last, 0);
    const qint64 end = first && last ? std::min(*last, size - 1) + 1 : size;
    if (begin >= end)
        return {};
    return Part{begin, end - begin};
}
