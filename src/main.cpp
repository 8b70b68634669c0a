#include "config/api_config.h"
#include "platform/desktop_entry.h"
#include "platform/desktop_window.h"
#include "platform/exit_request.h"
#include "platform/picture_decoders.h"
#include "platform/process_end.h"
#include "platform/process_memory.h"
#include "platform/shader_cache.h"
#include "platform/single_instance.h"
#include "platform/startup_notice.h"
#include "platform/time_zone.h"
#include "screens/root/last_run.h"
#include "screens/root/program.h"
#include "theme/fonts.h"

#include <QApplication>
#include <QIcon>
#include <QImageReader>
#include <QStandardPaths>

int main(int argc, char *argv[])
{
    qInfo("=== KOLTA STARTUP ===");
    keepPicturesApart();
    QCoreApplication::setApplicationName(QStringLiteral("kolta"));
    ApiConfig::current();                           // reads the environment before other threads run
    const Folders folders = Folders::ofThisUser();
    folders.prepare();
    keepShadersOnlyWithRoom(QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation));
    SingleInstance instance(folders.support);
    const auto request = [] { return OpenRequest::of(QCoreApplication::arguments().mid(1)); };
    SingleInstance::Start start = instance.begin();
    if (start == SingleInstance::Second) {
        const QCoreApplication application(argc, argv);
        instance.handOver(request());
        return 0;
    }

    QApplication application(argc, argv);
    if (const QByteArray id = startupId(); isWaylandWindow() && !id.isEmpty())
        useStartupId(id);                           // with X11, Qt does it
    QApplication::setQuitOnLastWindowClosed(false);     // it lives on in the tray
    QApplication::setWindowIcon(QIcon(QStringLiteral(":/pictures/icon.svg")));
    QGuiApplication::setDesktopFileName(QStringLiteral("kolta"));
    QImageReader::setAllocationLimit(decoder::mostMegabytes);      // the photos of today's phones
    PictureDecoders::current().begin();
    TimeZone timeZone;
    loadFonts();
    if (start == SingleInstance::Early)
        start = waitForLastRun(instance, folders);
    if (start == SingleInstance::Second)
        instance.handOver(request());
    if (start != SingleInstance::First)
        return 0;
    std::optional<ExitRequest> exitRequest;             // goes after the program: no signal cuts off what that still writes
    Program program(Machine::ofDesktop(folders));
    program.onQuit = [&] { instance.leave(); };
    timeZone.onChange = [&] { program.writeTimesAnew(); };
    exitRequest.emplace([&] { program.quit(); });
    instance.watch([&] { program.open({}); });              // nobody's click: a link's start asks for that, too
    instance.listen([&](const OpenRequest &later) { program.open(later); });
    program.openWindow();
    if (const OpenRequest first = request(); !first.isEmpty())
        program.open(first);
    DesktopEntry::install(folders.support);
    return runToTheEnd([&] { instance.leave(); });
}
