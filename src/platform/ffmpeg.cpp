#include "ffmpeg.h"

#include "utils/clock.h"
#include "utils/timer.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

// A film of a few kilobytes may ask for all the memory there is. The shell limits itself and becomes the program: for a limit
// set by QProcess on the way, this process would have to be copied. It ends with this one, too, however that ends.
static const QString s_start = u"ulimit -d 4194304; exec setpriv --pdeathsig KILL \"$0\" \"$@\""_s;       // 4 GB

Ffmpeg::~Ffmpeg()
{
    for (QProcess *process : findChildren<QProcess *>()) {
        process->disconnect();
        process->kill();
        process->waitForFinished(1000);
    }
}

Ffmpeg::Run Ffmpeg::start(const QString &program, const QStringList &arguments, milliseconds limit, const Listener &listener)
{
    auto *process = new QProcess(this);
    const Run run{process, {}};
    const auto timer = std::make_shared<Timer>();
    auto finish = [process, program, timer, output = run.output](bool isDone) mutable {
        timer->stop();
        process->deleteLater();
        if (!isDone)
            qWarning("%s: %s", qUtf8Printable(program), process->readAllStandardError().trimmed().right(400).constData());
        output.resolve(isDone ? std::optional(process->readAllStandardOutput()) : std::nullopt);
    };
    connect(process, &QProcess::finished, this, [finish](int code, QProcess::ExitStatus status) mutable {
        finish(code == 0 && status == QProcess::NormalExit);
    });
    connect(process, &QProcess::errorOccurred, this, [finish](QProcess::ProcessError error) mutable {
        if (error == QProcess::FailedToStart)
            finish(false);
    }, Qt::QueuedConnection);                               // Qt still needs the process then, and whoever waits may end it
    if (listener) {
        connect(process, &QProcess::readyReadStandardOutput, this, [process, listener] {
            while (process->canReadLine())
                listener(process->readLine().trimmed());
        });
    }
    timer->start(limit, [process] { process->kill(); });
    process->start(u"sh"_s, QStringList{u"-c"_s, s_start, program} + arguments);
    return run;
}

QCoro::Task<std::optional<Ffmpeg::Info>> Ffmpeg::getMediaInfo(QString path, milliseconds limit)
{
    const QStringList arguments = QStringList{"-loglevel", "error", "-select_streams", "v:0", "-show_entries",
                                              "format=duration:stream=width,height:stream_side_data=rotation", "-of", "json"} + input(path);
    const Run run = start(u"ffprobe"_s, arguments, limit);
    const std::optional<QByteArray> output = co_await run.output;
    if (!output)
        co_return std::nullopt;
    const QJsonObject facts = QJsonDocument::fromJson(*output).object();
    const QJsonValue video = facts["streams"][0];
    QSize size(video["width"].toInt(), video["height"].toInt());
    for (const QJsonValue turn : video["side_data_list"].toArray()) {
        if (turn["rotation"].toInt() % 180 != 0)
            size.transpose();
    }
    const double seconds = facts["format"]["duration"].toString().toDouble();
    co_return Info{size, milliseconds(qint64(seconds * 1000))};
}

QStringList Ffmpeg::quietly()
{
    return {"-hide_banner", "-nostdin", "-loglevel", "error", "-y"};
}

// Some formats are lists of other files and addresses: a video that somebody sent must not lead there.
QStringList Ffmpeg::input(const QString &path)
{
    return {"-protocol_whitelist", "file", "-format_whitelist", "mov,mp4,matroska,webm,avi", "-i", address(path)};
}

QString Ffmpeg::address(const QString &path)
{
    return "file:"_L1 + QFileInfo(path).absoluteFilePath();     // else a colon in the name would mean something
}
