#include "film_parts.h"

#include "camera_device.h"
#include "texts/interface_text.h"
#include "utils/new_file.h"

#include <QFile>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

QCoro::Task<bool> join(QList<FilmPart> parts, QString whole, QString folder, int soundBitRate, Ffmpeg &ffmpeg)      // 0 = no sound
{
    const auto line = [](const QString &path) { return "file '" + path.toUtf8().replace("'", "'\\''") + "'\n"; };
    QByteArray films, sounds;
    for (const FilmPart &part : std::as_const(parts)) {
        const QByteArray length = QByteArray::number(double(part.length.count()) / 1000, 'f', 3);
        films += line(part.film);
        sounds += line(part.sound) + "outpoint " + length + "\nduration " + length + '\n';
    }
    QString filmList, soundList;
    try {
        filmList = newFile(folder, u"recording_"_s, u".txt"_s, films);
        soundList = newFile(folder, u"recording_"_s, u".txt"_s, sounds);
    } catch (const std::exception &error) {                 // the disk is full
        qWarning("[Camera] %s", error.what());
        QFile::remove(filmList);
        co_return false;
    }
    const QStringList list{"-f", "concat", "-safe", "0", "-i"};
    QStringList arguments = Ffmpeg::quietly() + list + QStringList{filmList};
    if (soundBitRate > 0) {
        arguments += list + QStringList{soundList, "-map", "0:v", "-map", "1:a", "-af", "aresample=async=1", "-c:a", "aac",
                                        "-b:a", QString::number(soundBitRate)};
    }
    arguments += {"-c:v", "copy", Ffmpeg::address(whole)};
    const Ffmpeg::Run run = ffmpeg.start({.film = folder, .result = whole, .areOwn = true}, u"ffmpeg"_s, arguments, 60s);
    const std::optional<QByteArray> output = co_await run.output;
    QFile::remove(filmList);
    QFile::remove(soundList);
    co_return output.has_value();
}

} // namespace

void FilmPart::remove() const
{
    QFile::remove(film);
    if (!sound.isNull())
        QFile::remove(sound);
}

QCoro::Task<QString> joinedFilm(QList<FilmPart> parts, QString folder, int audioBitRate, Ffmpeg &ffmpeg)
{
    const bool hasSound = std::none_of(parts.begin(), parts.end(), [](const FilmPart &part) { return part.sound.isNull(); });
    const QString whole = newFile(folder, u"recording_"_s, u".mp4"_s);
    bool isJoined = co_await join(parts, whole, folder, hasSound ? audioBitRate : 0, ffmpeg);
    if (!isJoined && parts.size() == 1) {
        QFile::remove(whole);
        QFile::remove(parts.first().sound);
        co_return parts.first().film;
    }
    if (!isJoined && hasSound)
        isJoined = co_await join(parts, whole, folder, 0, ffmpeg);
    for (const FilmPart &part : std::as_const(parts))
        part.remove();
    if (isJoined)
        co_return whole;
    QFile::remove(whole);
    throw CameraError(fixedText<"recordingLost">());
}
