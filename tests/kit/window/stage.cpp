/*
 * Shows a piece of QML in a window with the program's look but no program behind it. The content
 * is wrapped in the source of an AppWindow, and createWindow() compiles that only after the engine
 * has its look, clipboard and whatever the caller adds. The driver then gets the finished window.
 */
#include "stage.h"

#include "qml_warnings.h"
#include "theme/fonts.h"

#include <QCoreApplication>
#include <QQmlComponent>

#include <stdexcept>

extern void qml_register_types_Kolta_Screens();
[[gnu::used]] static void (*const module)() = qml_register_types_Kolta_Screens;      // or the linker drops the module

namespace {
QString windowAround(const QString &content, QSize size)
{
    // A path such as "kit/a.qml" is loaded through a Loader that fills the window; other text is
    // set into the AppWindow as it stands.
    const QString item = content.endsWith(QStringLiteral(".qml"))
        ? QStringLiteral("Loader { anchors.fill: parent; source: \"%1\" }").arg(Stage::file(content).toString())
        : content;
    return QStringLiteral("import QtQuick\nimport Kolta.Ui\nimport Kolta.Screens\nAppWindow { width: %1; height: %2\n%3\n}")
        .arg(QString::number(size.width()), QString::number(size.height()), item);
}

std::unique_ptr<QQuickWindow> createWindow(QQmlEngine &engine, const QString &source)
{
    QQmlComponent component(&engine);
    component.setData(source.toUtf8(), QUrl(QStringLiteral("stage.qml")));
    std::unique_ptr<QObject> object(component.create());
    auto *window = qobject_cast<QQuickWindow *>(object.get());
    if (!window)
        throw std::runtime_error(component.errorString().toStdString());
    // Ownership passes to the typed pointer only after the cast has succeeded; before that, a
    // failure still deletes the object.
    object.release();
    return std::unique_ptr<QQuickWindow>(window);
}
}

// The comma chain fixes the order of the set-up, with the window last. The member qml is declared
// before the engine and therefore destroyed after it, as an interceptor must be.
Stage::Stage(const QString &content, QSize size, const Prepare &prepare)
    : preferences(folder.filePath(QStringLiteral("preferences.json"))), look(preferences, appearance),
      window((failOnQmlWarnings(), loadFonts(), look.serve(engine), qml = OwnQml::whereNeeded(engine), setEngineObject<Clipboard>(engine, clipboard), prepare ? prepare(engine) : void(),
              createWindow(engine, windowAround(content, size)))), driver(*window)
{
    look.watch(*window);
}

// The window leaves some of its items to the event loop. Whatever they still load must not outlive the engine.
Stage::~Stage()
{
    window.reset();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

QUrl Stage::file(const QString &path)
{
    return QUrl::fromLocalFile(QStringLiteral(TESTS_FOLDER "/") + path);
}

QString Stage::toast()
{
    const QVariantMap *shown = look.toast.toasts()->last();
    return shown ? shown->value(QStringLiteral("message")).toString() : QString();
}
