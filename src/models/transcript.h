#pragma once

#include <QString>

#include <optional>

// What is said in a voice message, as far as it is known.
struct Transcript
{
    enum Status { None, Processing, Done, Empty, Failed, Unsupported };

    Status status = None;
    QString text;                           // so far, while it is processed
    QString lang;
    std::optional<double> progress;         // 0 to 1, when the service tells

    bool hasText() const { return status == Done && hasAnyText(); }
    bool hasAnyText() const { return !text.trimmed().isEmpty(); }
    bool operator==(const Transcript &) const = default;
};
