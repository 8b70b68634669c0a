#include "../virtual_screen.h"
#include "first_frame.h"

#include "screens/root/program.h"
#include "theme/fonts.h"

#include <QApplication>
#include <QProcess>
#include <QTemporaryDir>

// From the start of the process to the first frame, against a bare window in the same run.

namespace {

struct Start
{
    double milliseconds;
    double megabytes;
};

int runProgram(int argc, char *argv[])
{
    QApplication application(argc, argv);
    loadFonts();
    const QString home = QString::fromLocal8Bit(argv[2]);
    Program program(Machine::ofDesktop(Folders::below(home, home)));
    program.openWindow();
    endAtFirstFrame(program.window());
    return application.exec();
}

Start start(const QString &command, const QStringList &arguments)
{
    QProcess process;
    const qint64 begin = nowMicroseconds();
    process.start(command, arguments);
    process.waitForFinished();
    const QList<QByteArray> answer = process.readAllStandardOutput().trimmed().split(' ');
    if (answer.size() != 2)
        qFatal("%s did not show a window: %s", qPrintable(command), process.readAllStandardError().constData());
    return {(answer[0].toLongLong() - begin) / 1000.0, answer[1].toLongLong() / 1048576.0};
}

Start middle(QList<Start> starts)
{
    std::sort(starts.begin(), starts.end(), [](Start a, Start b) { return a.milliseconds < b.milliseconds; });
    return starts[starts.size() / 2];
}

} // namespace

int main(int argc, char *argv[])
{
    if (argc == 3 && QByteArray(argv[1]) == "program")
        return runProgram(argc, argv);

    const VirtualScreen screen;
    const QString folder = QFileInfo(QString::fromLocal8Bit(argv[0])).absolutePath();
    const QTemporaryDir home;
    QList<Start> bare, program;
    for (int i = 0; i < 12; ++i) {
        bare.append(start(folder + QStringLiteral("/bare_window"), {}));
        program.append(start(QString::fromLocal8Bit(argv[0]), {QStringLiteral("program"), home.path()}));
    }
    const Start one = middle(bare.sliced(2)), other = middle(program.sliced(2));      // the first two fill the caches
    std::printf("first frame: %.0f ms, %.2f times a bare window's (%.0f ms)\n", other.milliseconds,
                other.milliseconds / one.milliseconds, one.milliseconds);
    std::printf("memory then: %.0f MB, %.0f MB beyond a bare window's\n", other.megabytes, other.megabytes - one.megabytes);
}
