/*
 * Ends the process at a window's first swapped frame, after printing the moment and the bytes of
 * resident memory.
 */
#pragma once

#include <QFile>
#include <QQuickWindow>

#include <chrono>
#include <cstdio>

inline qint64 nowMicroseconds()
{
    // On Linux this clock is shared by all processes, so a parent can subtract its own reading.
    return std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Prints the moment and the memory in use, and ends the process.
inline void endNow()
{
    const qint64 moment = nowMicroseconds();
    QFile status(QStringLiteral("/proc/self/statm"));
    const bool opened = status.open(QIODevice::ReadOnly);
    const qint64 pages = opened ? status.readAll().split(' ').value(1).toLongLong() : 0;
    std::printf("%lld %lld\n", (long long)moment, (long long)pages * 4096);
    std::fflush(stdout);
    // Leaves without flushing streams, hence the fflush before it.
    std::_Exit(0);
}

inline void endAtFirstFrame(QQuickWindow &window)
{
    QObject::connect(&window, &QQuickWindow::frameSwapped, endNow);
}
