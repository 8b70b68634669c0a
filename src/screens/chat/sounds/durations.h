#pragma once

#include "sound_file.h"
#include "utils/time_text.h"

// How long sounds are, in words of the screens.
class Durations : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE QString minutes(qreal milliseconds) const { return time_text::withinHour(qint64(milliseconds / 1000)); }
    Q_INVOKABLE QString recorded(int seconds) const { return time_text::minutesAndSeconds(seconds); }
    Q_INVOKABLE QString hours(qreal milliseconds) const { return time_text::withHours(qint64(milliseconds / 1000)); }
    Q_INVOKABLE QString soundName(const QString &filename) const { return SoundFile::nameOf(filename); }
};
