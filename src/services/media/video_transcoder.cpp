#include "video_transcoder.h"

#include "utils/clock.h"
#include "utils/timer.h"

#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QUuid>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

// Some formats are lists of other files and addresses: a video that somebody sent must not lead there.
const QStringList input{"-protocol_whitelist", "file", "-format_whitelist", "mov,mp4,matroska,webm,avi", "-i"};
const QStringList quietly{"-hide_banner", "-nostdin", "-loglevel", "error", "-y"};

QString address(const QString &path)
{
    return "file:"_L1 + QFileInfo(path).absoluteFilePath();     // else a colon in the name would mean something
}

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

} // namespace

VideoTranscoder::~VideoTranscoder()
{
    for (QProcess *process : findChildren<QProcess *>()) {
        process->disconnect();
        process->kill();
        process->waitForFinished(1000);
    }
}

VideoTranscoder::Run VideoTranscoder::start(const QString &program, const QStringList &arguments, milliseconds limit,
                                           const Listener &listener)
{
    auto *process = new QProcess(this);
    const Run run{process, {}};
    const auto timer = std::make_shared<Timer>();
    auto finish = [process, timer, output = run.output](bool isDone) mutable {
        timer->stop();
        process->deleteLater();
        if (!isDone)
            qWarning("%s: %s", qUtf8Printable(process->program()), process->readAllStandardError().trimmed().right(400).constData());
        output.resolve(isDone ? std::optional(process->readAllStandardOutput()) : std::nullopt);
    };
    connect(process, &QProcess::finished, this, [finish](int code, QProcess::ExitStatus status) mutable {
        finish(code == 0 && status == QProcess::NormalExit);
    });
    connect(process, &QProcess::errorOccurred, this, [finish](QProcess::ProcessError error) mutable {
        if (error == QProcess::FailedToStart)
            finish(false);
    });
    if (listener) {
        connect(process, &QProcess::readyReadStandardOutput, this, [process, listener] {
            while (process->canReadLine())
                listener(process->readLine().trimmed());
        });
    }
    timer->start(limit, [process] { process->kill(); });
    process->start(program, arguments);
    return run;
}

QCoro::Task<std::optional<VideoTranscoder::Info>> VideoTranscoder::getMediaInfo(QString path)
{
    const QStringList arguments = QStringList{"-loglevel", "error", "-select_streams", "v:0", "-show_entries",
                                              "format=duration:stream=width,height", "-of", "json"} + input + QStringList{address(path)};
    const Run run = start(u"ffprobe"_s, arguments, 5s);
    const std::optional<QByteArray> output = co_await run.output;
    if (!output)
        co_return std::nullopt;
    const QJsonObject facts = QJsonDocument::fromJson(*output).object();
    const QJsonValue video = facts["streams"][0];
    const double seconds = facts["format"]["duration"].toString().toDouble();
    co_return Info{{video["width"].toInt(), video["height"].toInt()}, milliseconds(qint64(seconds * 1000))};
}

QCoro::Task<QString> VideoTranscoder::compress(QString path, Quality quality, milliseconds duration, MediaTools::Progress progress)
{
    const QString target = newFile(m_folder, u".mp4"_s);
    QStringList limits;
    if (quality.frameRate > 0)
        limits += {"-fpsmax", QString::number(quality.frameRate)};
    if (quality.megabits > 0)
        limits += {"-maxrate", u"%1M"_s.arg(quality.megabits), "-bufsize", u"%1M"_s.arg(2 * quality.megabits)};
    const QStringList arguments = QStringList{"-n", "10", "ffmpeg"} + quietly + QStringList{"-progress", "pipe:1"} + input
        + QStringList{address(path), "-map", "0:v:0", "-map", "0:a:0?", "-map_metadata", "-1", "-vf", scalingInto(quality.box)}
        + limits + QStringList{"-c:v", "libx264", "-preset", "veryfast", "-crf", "25",
                      "-pix_fmt", "yuv420p", "-c:a", "aac", "-b:a", "128k", "-movflags", "+faststart", address(target)};
    const Listener listener = [progress, duration](const QByteArray &line) {
        if (progress && duration > 0ms && line.startsWith("out_time_us="))
            progress(std::clamp(line.mid(12).toDouble() / 1000 / double(duration.count()), 0.0, 1.0));
    };
    const Run run = start(u"nice"_s, arguments, 180s, listener);       // the windows go first
    m_compression = run.process;
    const std::optional<QByteArray> output = co_await run.output;
    if (output && QFileInfo(target).size() > 0)
        co_return target;
    QFile::remove(target);
    co_return QString();
}

void VideoTranscoder::cancel()
{
    if (m_compression)
        m_compression->kill();
}

QCoro::Task<QString> VideoTranscoder::getThumbnail(QString path)
{
    const QString target = newFile(m_folder, u".jpg"_s);
    const QStringList arguments = quietly + input
        + QStringList{address(path), "-map", "0:v:0", "-vf", "thumbnail=50", "-frames:v", "1", "-q:v", "3", address(target)};
    const Run run = start(u"ffmpeg"_s, arguments, 30s);
    const std::optional<QByteArray> output = co_await run.output;
    co_return output && QFileInfo(target).size() > 0 ? QString(target) : QString();
}
