#include "last_run.h"

#include "platform/desktop_appearance.h"
#include "widgets/engine/look.h"

#include <QEventLoop>
#include <QQmlApplicationEngine>
#include <QQuickWindow>

using namespace std::chrono_literals;

SingleInstance::Start waitForLastRun(SingleInstance &instance, const Folders &folders)
{
    Preferences preferences(folders.support + "/preferences.json");
    DesktopAppearance appearance;
    Look look(preferences, appearance);
    QQmlApplicationEngine engine;
    look.serve(engine);
    engine.load(QUrl(QStringLiteral("qrc:/qt/qml/Kolta/Screens/LastRunWindow.qml")));
    auto *window = qobject_cast<QQuickWindow *>(engine.rootObjects().value(0));
    if (!window)
        qFatal("the window can't be built");
    look.watch(*window);
    QEventLoop waiting;
    QObject::connect(window, &QWindow::visibleChanged, &waiting, &QEventLoop::quit);
    SingleInstance::Start start = SingleInstance::Early;
    Timer lookAgain;
    lookAgain.startRepeating(100ms, [&] {
        start = instance.begin(0ms);
        if (start != SingleInstance::Early)
            waiting.quit();
    });
    waiting.exec();
    return start;
}
