#pragma once

#include <QTimeZone>

// For a QDateTime. QTimeZone::utc() is slower, and written another way.
#if QT_VERSION < QT_VERSION_CHECK(6, 5, 0)
inline constexpr Qt::TimeSpec utc = Qt::UTC;
#else
inline constexpr QTimeZone::Initialization utc = QTimeZone::UTC;
#endif
