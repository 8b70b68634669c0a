#pragma once

#include <QByteArray>

#include <limits>

// Unpacks gzip data; throws std::runtime_error when it is not gzip, damaged, cut off or longer than that: a few
// kilobytes can unpack to gigabytes.
QByteArray gunzip(const QByteArray &data, qsizetype mostBytes = std::numeric_limits<qsizetype>::max());
