/*
 * Runs the whole program in an exposed window and can end it so that another continues on the same
 * home. The member initialisers carry the order: configuration and fonts are set before the
 * program is built from the machine, and its window is open before the driver gets it.
 */
#include "program_window.h"

#include "config/api_config.h"
#include "qml_warnings.h"
#include "theme/fonts.h"

namespace {

void aimAt(const QString &origin)
{
    QProcessEnvironment environment;
    for (const char *host : {"KOLTA_SERVICE", "KOLTA_EMOJI_IMAGE_URL", "KOLTA_STATIC_MAP_URL", "KOLTA_GEOCODER_URL"})
        environment.insert(host, origin.isEmpty() ? QString("http://127.0.0.1:9") : origin);
    ApiConfig::setCurrent(ApiConfig::fromEnvironment(environment));
}

QQuickWindow &openWindow(Program &program, std::unique_ptr<OwnQml> &qml)
{
    // Must come before openWindow(): whereNeeded() looks for windows that exist already, and the
    // program's own would count as one.
    qml = OwnQml::whereNeeded(program.qml());
    program.openWindow();
    if (!QTest::qWaitForWindowExposed(&program.window(), patienceMs))
        qFatal("the window does not show");
    program.window().requestActivate();
    return program.window();
}

} // namespace

ProgramWindow::ProgramWindow(const QString &origin, ScriptedMachine scripted)
    : machine((failOnQmlWarnings(), followTests(), aimAt(origin), loadFonts(), std::move(scripted))), program(std::move(machine.machine)),
      driver(openWindow(program, qml))
{
}

ProgramWindow::~ProgramWindow()
{
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);        // as where the program ends by itself
}

ScriptedMachine ProgramWindow::close(std::unique_ptr<ProgramWindow> window)
{
    QTemporaryDir home;
    // The swap leaves the old window an empty folder to delete, so the home outlives it.
    home.swap(window->machine.home);
    ScriptedMachine machine(std::move(home));
    machine.secrets = window->machine.secrets;
    window.reset();                                         // writes what it still holds, before the next one reads it
    return machine;
}
