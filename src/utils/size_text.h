#pragma once

#include <QString>

// Sizes of files as the screens write them, in steps of 1024.
namespace size_text {

QString full(qint64 bytes);                     // "500 B", "1.5 KB", "3.2 MB", "1.25 GB"
QString upToMegabytes(qint64 bytes);            // "500 B", "1.5 KB", "2048.0 MB"
QString fromKilobytes(qint64 bytes);            // "0.5 KB", "2048.0 MB"
QString rounded(qint64 bytes);                  // "500 B", "2 KB", "3.2 MB"
QString roundedFromKilobytes(qint64 bytes);     // "0 KB", "2 KB", "3.2 MB"
QString russian(qint64 bytes);                  // "500 Б", "1.5 КБ", "3.2 МБ", "1.25 ГБ"
QString russianStorage(qint64 bytes);           // "500 Б", "1.5 КБ", "3 МБ", "1.25 ГБ"

} // namespace size_text
