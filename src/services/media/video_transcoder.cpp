#include "video_transcoder.h"

#include "utils/clock.h"

#include <QFileInfo>
#include <QProcess>
#include <QUuid>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

// Fits into the box, or into the box turned upright, and is never enlarged.
QString scalingInto(const QSize &box)
{
    if (box.isEmpty()) {
        const QString side = u"2*ceil(round(%1*min(1,720/min(iw,ih)))/2)"_s;
        return u"scale=w='%1':h='%2'"_s.arg(side.arg("iw"_L1), side.arg("ih"_L1));
    }
    return u"scale=w='if(gt(iw,ih),min(iw,%1),min(iw,%2))':h='if(gt(iw,ih),min(ih,%2),min(ih,%1))'"
           ":force_original_aspect_ratio=decrease:force_divisible_by=2"_s.arg(box.width()).arg(box.height());
}

QString newFile(const QString &folder, const QString &extension)
{
    return folder + "/video_"_L1 + QUuid::createUuid().toString(QUuid::WithoutBraces) + extension;
}

QCoro::Task<QString> writtenBy(Ffmpeg::Run run, QString target)
{
    co_await run.output;                                        // one that failed has left no file
    co_return QFileInfo::exists(target) ? target : QString();
}

} // namespace

QCoro::Task<QString> VideoTranscoder::compress(QString path, Quality quality, milliseconds duration, MediaTools::Progress progress,
                                               std::optional<VideoTrim> trim)
{
    const QString target = newFile(m_folder, u".mp4"_s);
    QStringList limits;
    if (quality.frameRate > 0)
        limits += {"-fpsmax", QString::number(quality.frameRate)};
    if (quality.megabits > 0)
        limits += {"-maxrate", u"%1M"_s.arg(quality.megabits), "-bufsize", u"%1M"_s.arg(2 * quality.megabits)};
    const QStringList part = trim ? QStringList{"-ss", u"%1ms"_s.arg(trim->start.count()), "-t", u"%1ms"_s.arg(trim->length().count())}
                                  : QStringList();
    const QStringList arguments = quietly() + QStringList{"-progress", "pipe:1"} + part + input(path)
        + QStringList{"-map", "0:v:0", "-map", "0:a:0?", "-map_metadata", "-1", "-vf", scalingInto(quality.box)}
        + limits + QStringList{"-c:v", "libx264", "-preset", "veryfast", "-crf", "25",
                      "-pix_fmt", "yuv420p", "-c:a", "aac", "-b:a", "128k", "-movflags", "+faststart", address(target)};
    const Listener listener = [progress, duration](const QByteArray &line) {
        if (progress && duration > 0ms && line.startsWith("out_time_us="))
            progress(std::clamp(line.mid(12).toDouble() / 1000 / double(duration.count()), 0.0, 1.0));
    };
    const Run run = start({path, target}, u"ffmpeg"_s, arguments, 180s, listener);
    m_compression = run.process;
    return writtenBy(run, target);
}

void VideoTranscoder::cancel()
{
    if (m_compression)
        m_compression->kill();
}

QCoro::Task<bool> VideoTranscoder::canBeRead(QString path)
{
    const QStringList arguments = quietly() + QStringList{"-xerror"} + input(path) + QStringList{"-map", "0:v?", "-map", "0:a?", "-f", "null", "-"};
    const Run run = start({.film = path}, u"ffmpeg"_s, arguments, 30s);
    const std::optional<QByteArray> output = co_await run.output;
    co_return output.has_value();
}

QCoro::Task<QString> VideoTranscoder::copyWithoutTags(QString path)
{
    const QString extension = u'.' + QFileInfo(path).suffix().toLower();
    const QString target = newFile(m_folder, extension);
    QStringList arguments = quietly() + input(path) + QStringList{"-map", "0:v:0", "-map", "0:a:0?", "-map_metadata", "-1",
                                                                  "-map_chapters", "-1", "-c", "copy"};
    if (extension == ".mp4"_L1 || extension == ".mov"_L1)
        arguments += {"-movflags", "+faststart"};
    return writtenBy(start({path, target}, u"ffmpeg"_s, arguments + QStringList{address(target)}, 180s), target);
}

QCoro::Task<QString> VideoTranscoder::getThumbnail(QString path, bool isOwn)
{
    const QString target = newFile(m_folder, u".jpg"_s);
    const QString telling = u"select=not(mod(n\\,5)),thumbnail=10"_s;       // all are held at once: 50 of 8K would take gigabytes
    const QStringList arguments = quietly() + input(path)
        + QStringList{"-map", "0:v:0", "-vf", telling, "-frames:v", "1", "-q:v", "3", "-threads", "1", address(target)};
    return writtenBy(start({path, target, isOwn}, u"ffmpeg"_s, arguments, 30s), target);
}
