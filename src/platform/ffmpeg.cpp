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

#include <csignal>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

static constexpr qsizetype s_mostErrors = 400, s_mostOutput = 16 << 20;      // bytes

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
    const QString tool = QStandardPaths::findExecutable(program, QStringList{systemFolder} + qEnvironmentVariable("PATH").split(u':'));
    const bool isConfined = SmallProgram::canBeConfined();
    if (tool.isEmpty() || (!isConfined && !files.areOwn)) {
        if (onRefusal)
            std::exchange(onRefusal, nullptr)(!tool.isEmpty());
        Run none;
        none.output.resolve();
        return none;
    }
    auto *process = new QProcess(this);
    const Run run{process};
    const auto timer = std::make_shared<Timer>();
    const auto errors = std::make_shared<QByteArray>();
    auto finish = [process, program, timer, errors, result = files.result, output = run.output](bool isDone) mutable {
        timer->stop();
        process->deleteLater();
        if (!isDone)
            qWarning("%s: %s", qUtf8Printable(program), errors->trimmed().constData());
        if (const QFileInfo made(result); made.isFile() && (!isDone || made.size() == 0))      // it lies there before it has content
            QFile::remove(result);
        output.resolve(isDone ? std::optional(process->readAllStandardOutput()) : std::nullopt);
    };
    connect(process, &QProcess::finished, this, [finish, blame = run.blame](int code, QProcess::ExitStatus status) mutable {
        const bool hasExited = status == QProcess::NormalExit, isDone = hasExited && code == 0;
        if (!isDone)
            *blame = Trial::blameFor(hasExited ? CLD_EXITED : CLD_KILLED, code);        // which is the signal then
        finish(isDone);
    });
    connect(process, &QProcess::errorOccurred, this, [finish](QProcess::ProcessError error) mutable {
        if (error == QProcess::FailedToStart)
            finish(false);
    }, Qt::QueuedConnection);                               // Qt still needs the process then, and whoever waits may end it
    // Films have faults by the million, and what they have taken over could fill the memory with words.
    connect(process, &QProcess::readyReadStandardError, this, [process, errors] {
        *errors = (*errors + process->readAllStandardError()).right(s_mostErrors);
    });
    connect(process, &QProcess::readyReadStandardOutput, this, [process, listener] {
        while (listener && process->canReadLine())
            listener(process->readLine().trimmed());
        if (process->bytesAvailable() > s_mostOutput)
            process->kill();
    });
    timer->start(limit, [process] { process->kill(); });
    process->setEnvironment(SmallProgram::environment());
    if (isConfined)
        process->start(u"/proc/self/fd/%1"_s.arg(SmallProgram::handleOf(SmallProgram::Ffmpeg)),
                       QStringList{files.film, files.result, tool} + arguments);
    else
        process->start(tool, arguments);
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
    const double seconds = facts["format"]["duration"].toString().toDouble(), longest = std::numeric_limits<int>::max() / 1000;
    co_return Info{size, seconds > 0 ? milliseconds(qint64(std::min(seconds, longest) * 1000)) : 0ms};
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
