/*
 * Measures the processor time of a separate process, this same executable called with "program",
 * while its window is left alone. The parent prepares the stored account and gives people their
 * statuses, then starts the child and keeps the service running for it. After the settling time it
 * reads the child's processor time twice, ten seconds apart, and prints the difference as a share
 * of one core.
 */
#include "../virtual_screen.h"
#include "signed_in_home.h"

#include "screens/root/program.h"
#include "service/domains/emoji.h"
#include "theme/fonts.h"

#include <QApplication>
#include <QProcess>

#include <unistd.h>

// The program with its chat list open, nobody at the window, and people in it whose emoji statuses move: what it takes
// of a core.

namespace {

constexpr int chatCount = 30;
constexpr int settling = 45'000, watching = 10'000;         // ms; half a minute after the last hand all decoration rests

// program HOME TOKEN
int runProgram(int argc, char *argv[])
{
    QApplication application(argc, argv);
    loadFonts();
    const QStringList arguments = QApplication::arguments();
    Machine machine = Machine::ofDesktop(foldersIn(arguments[2]));
    machine.secrets = std::make_unique<MemorySecureStore>();
    resultOf(machine.secrets->write(AccountScope(0).tokenKey(), arguments[3]));
    Program program(std::move(machine));
    program.openWindow();
    return application.exec();
}

double secondsOfProcessor(qint64 process)
{
    QFile file(QString("/proc/%1/stat").arg(process));
    // The program's name stands in brackets and may hold spaces, so counting starts after the last
    // bracket. There the first piece is empty and the state is number 1, which puts user time at
    // 12 and system time at 13. A file that cannot be read gives 0.
    const QList<QByteArray> fields = file.open(QFile::ReadOnly) ? file.readAll().split(')').constLast().split(' ') : QList<QByteArray>();
    // Both are counted in clock ticks: at 100 a second, 250 ticks are 2.5 seconds.
    return (fields.value(12).toDouble() + fields.value(13).toDouble()) / double(sysconf(_SC_CLK_TCK));
}

void wearMovingStatuses(standin::Service &service)
{
    const standin::Id pack = service.with([](standin::World &world) {
        return world.emoji->addPack("Faces", QStringList(chatCount, "😀"), standin::Emoji::Moving);
    });
    // The ids are copied out first, so that the calls below do not change users while the map is
    // being walked.
    const QList<standin::Id> people = service.with([](standin::World &world) {
        QList<standin::Id> ids;
        for (const auto &[id, user] : world.users)
            ids.append(id);
        return ids;
    });
    for (const standin::Id person : people) {
        // With 30 emoji, the people 31 and 61 both wear number 1.
        const standin::Id emoji = service.with([&](standin::World &world) { return world.emoji->emoji(pack, int(person) % chatCount)["id"].toInteger(); });
        service.call(person, "PUT", "/profile/emoji-status", {{"emoji_id", emoji}});
    }
}

} // namespace

int main(int argc, char *argv[])
{
    if (argc > 1 && QByteArray(argv[1]) == "program")
        return runProgram(argc, argv);

    QCoreApplication application(argc, argv);
    standin::Service service(standin::Service::OwnThread);
    service.start();
    TestAccount account(service, service.addUser("Анна Петрова"));
    const QString home = account.home.path(), token = signInAndClose(account, service, chatCount);
    // Comes after the chats are made, since it gives statuses to the users who exist by then.
    wearMovingStatuses(service);

    const VirtualScreen screen;
    qputenv("KOLTA_SERVICE", service.origin().toUtf8());
    QProcess program;
    program.start(QCoreApplication::applicationFilePath(), {"program", home, token});
    // Serves as a pause: the child runs until it is killed, so the wait lasts its full time.
    program.waitForFinished(settling);
    const double before = secondsOfProcessor(program.processId());
    program.waitForFinished(watching);
    // Seconds over milliseconds, as a percentage: 0.2 s of work in 10,000 ms are 2 %.
    std::printf("an idle window: %.1f %% of a core (2 at most)\n", 100'000 * (secondsOfProcessor(program.processId()) - before) / watching);
    program.kill();
    program.waitForFinished();
}
