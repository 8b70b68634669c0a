#pragma once

#include "utils/timer.h"
#include "utils/turns.h"
#include "utils/worker.h"

#include <QImage>

class MediaFileCache;

// Reads pictures before anybody looks at them, one after another.
class PictureWarmer
{
public:
    explicit PictureWarmer(MediaFileCache &cache) : m_cache(cache) {}

    bool warm(const QString &address, const QString &key, int width);       // false: it can't be had

    // For all threads: what was warmed, filling its place; null when there is nothing, or nothing large enough. A picture
    // is given away once, as whoever shows it keeps it, and isn't warmed again soon.
    static QImage take(const QString &address, QSize place);

private:
    QCoro::Task<> read(QString address, QString key, int width);

    MediaFileCache &m_cache;
    Timer m_forgetting;
    Worker m_reader;
    Turns m_life;
};
