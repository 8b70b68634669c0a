#include "ffmpeg.h"

#include "apart/small_program.h"
#include "utils/clock.h"
#include "utils/timer.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QStandardPaths>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

Ffmpeg::~Ffmpeg()
{
    for (QProcess *process : findChildren<QProcess *>()) {
        process->disconnect();
        process->kill();
        process->waitForFinished(1000);
    }
}

Ffmpeg::Run Ffmpeg::start(const Files &files, const QString &program, const QStringList &arguments, milliseconds limit, const Listener &listener)
{
    auto *process = new QProcess(this);
    const Run run{process, {}};
    const auto timer = std::make_shared<Timer>();
    auto finish = [process, program, timer, result = files.result, output = run.output](bool isDone) mutable {
        timer->stop();
        process->deleteLater();
        if (!isDone)
            qWarning("%s: %s", qUtf8Printable(program), process->readAllStandardError().trimmed().right(400).constData());
        if (const QFileInfo made(result); made.isFile() && (!isDone || made.size() == 0))      // it lies there before it has content
            QFile::remove(result);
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
    process->setEnvironment(SmallProgram::environment());
    process->start(u"/proc/self/fd/%1"_s.arg(SmallProgram::handleOf(SmallProgram::Ffmpeg)),
                   QStringList{files.film, files.result, QStandardPaths::findExecutable(program)} + arguments);
    return run;
}

QCoro::Task<std::optional<Ffmpeg::Info>> Ffmpeg::getMediaInfo(QString path, milliseconds limit)
{
    const QStringList arguments = QStringList{"-loglevel", "error", "-select_streams", "v:0", "-show_entries",
                                              "format=duration:stream=width,height:stream_side_data=rotation", "-of", "json"} + input(path);
    const Run run = start({.film = path}, u"ffprobe"_s, arguments, limit);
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
