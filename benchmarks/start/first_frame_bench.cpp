/*
 * One executable plays two parts. Called plainly, it stores a signed-in home with 3000 chats, then
 * starts the bare window and itself twelve times each and prints the middle results. Called with
 * "program", it opens the real window on that home and ends at the first frame, or at the first
 * that shows the chats. The child's last line of output, a moment and a size in memory, is what
 * start() turns into a result.
 */
#include "../virtual_screen.h"
#include "first_frame.h"
#include "signed_in_home.h"

#include "platform/process_memory.h"
#include "screens/root/program.h"
#include "services/account/account_prefs.h"
#include "theme/fonts.h"

#include <QApplication>
#include <QProcess>

// From the start of the process to its first frame, and on to the stored chats, without a network; against a bare
// window in the same run.

namespace {

constexpr int storedChats = 3000;

struct Start
{
    double milliseconds;
    double megabytes;
};

// Goes down the tree until it meets the item named chatRows, whose count decides. Hidden branches
// are not entered, and a tree without that item answers false, so the next frame asks again.
bool showsChats(QQuickItem *item)
{
    if (item->objectName() == "chatRows")
        return item->property("chats").value<QObject *>()->property("count").toInt() >= storedChats;
    const auto children = item->childItems();
    return item->isVisible() && std::any_of(children.begin(), children.end(), showsChats);
}

// program frame|chats HOME TOKEN
int runProgram(int argc, char *argv[])
{
    keepPicturesApart();
    QApplication application(argc, argv);
    loadFonts();
    const QStringList arguments = QApplication::arguments();
    Machine machine = Machine::ofDesktop(foldersIn(arguments[3]));
    // The token comes from the parent on the command line, so no keyring is asked. The store has
    // to be in place before the machine is moved into the program.
    machine.secrets = std::make_unique<MemorySecureStore>();
    resultOf(machine.secrets->write(AccountScope(0).tokenKey(), arguments[4]));
    Program program(std::move(machine));
    program.openWindow();
    if (arguments[2] == "frame")
        endAtFirstFrame(program.window());
    else
        QObject::connect(&program.window(), &QQuickWindow::frameSwapped, &program.window(), [&] {
            if (showsChats(program.window().contentItem()))
                endNow();
        });
    return application.exec();
}

Start start(const QString &command, const QStringList &arguments)
{
    QProcess process;
    const qint64 begin = nowMicroseconds();
    process.start(command, arguments);
    process.waitForFinished();
    // Only the last line counts, so whatever the program printed earlier does no harm.
    const QList<QByteArray> answer = process.readAllStandardOutput().trimmed().split('\n').constLast().split(' ');
    if (answer.size() != 2)
        qFatal("%s did not show a window: %s", qPrintable(command), process.readAllStandardError().constData());
    return {(answer[0].toLongLong() - begin) / 1000.0, answer[1].toLongLong() / 1048576.0};
}

Start middle(QList<Start> starts)
{
    // The list is a copy, so the caller's order stays. Of ten starts the sixth fastest is taken,
    // and its memory comes from that same run, not from a middle of its own.
    std::sort(starts.begin(), starts.end(), [](Start a, Start b) { return a.milliseconds < b.milliseconds; });
    return starts[starts.size() / 2];
}

void print(const char *what, const Start &start, const Start &bare)
{
    std::printf("%s: %.0f ms, %.2f times a bare window's first frame (%.0f ms); %.0f MB, %.0f MB beyond it\n", what,
                start.milliseconds, start.milliseconds / bare.milliseconds, bare.milliseconds, start.megabytes,
                start.megabytes - bare.megabytes);
}

} // namespace

int main(int argc, char *argv[])
{
    // Decided before any application object exists, as a process may have only one and the child
    // needs a QApplication.
    if (argc > 1 && QByteArray(argv[1]) == "program")
        return runProgram(argc, argv);

    QCoreApplication application(argc, argv);
    standin::Service service(standin::Service::OwnThread);
    service.start();
    TestAccount account(service, service.addUser("Анна Петрова"));
    const QString home = account.home.path(), token = signInAndClose(account, service, storedChats);

    // The parent shows no window itself; the screen's variables, like the service address below,
    // reach the children through the environment.
    const VirtualScreen screen;
    qputenv("KOLTA_SERVICE", "http://127.0.0.1:9");         // nobody there
    const QString self = QCoreApplication::applicationFilePath();
    QList<Start> bare, frame, chats;
    for (int i = 0; i < 12; ++i) {
        // The three kinds take turns, so that a change in the machine's load falls on all of them
        // alike.
        bare.append(start(QCoreApplication::applicationDirPath() + "/bare_window", {}));
        frame.append(start(self, {"program", "frame", home, token}));
        chats.append(start(self, {"program", "chats", home, token}));
    }
    const Start one = middle(bare.sliced(2));               // the first two fill the caches
    print("first frame", middle(frame.sliced(2)), one);
    print("3000 stored chats", middle(chats.sliced(2)), one);
}
