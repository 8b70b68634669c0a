#pragma once

#include <QProcess>

// The film as a telephone stores it that was held upright: lying on its side, with a note of that. Answers the path.
inline QString turnedFilm(const QString &level)
{
    const QString turned = level.chopped(4) + "-turned.mp4";
    const auto copy = [&](const QStringList &input, const QStringList &note) {
        return QProcess::execute("ffmpeg", QStringList{"-v", "quiet", "-y"} + input + QStringList{"-i", level, "-c", "copy"} + note + QStringList{turned});
    };
    if (copy({"-display_rotation", "270"}, {}) != 0)        // the older ffmpeg has another way
        copy({}, {"-metadata:s:v:0", "rotate=90"});
    return turned;
}
