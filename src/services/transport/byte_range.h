#pragma once

#include <QByteArray>

#include <optional>

// The part of a file that a request asks for ("Range: bytes=...").
struct ByteRange
{
    std::optional<qint64> first;            // none = the last `last` bytes
    std::optional<qint64> last;             // inclusive; none = to the end

    // None when the header is missing, asks for several parts or can't be read: the whole file is meant then.
    static std::optional<ByteRange> read(const QByteArray &header);

    struct Part
    {
        qint64 begin = 0;
        qint64 length = 0;
    };
    // Of a file of this size; none when there is nothing of it.
    std::optional<Part> within(qint64 size) const;

    bool isWhole() const { return first == 0 && !last; }
};
