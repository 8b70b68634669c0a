#pragma once

#include "own_qml.h"
#include "platform/clipboard.h"
#include "widgets/engine/look.h"
#include "window_driver.h"

#include <QQmlEngine>
#include <QTemporaryDir>

// A window of the program's kind with nothing behind it, for the shared elements.
class Stage
{
public:
    using Prepare = std::function<void(QQmlEngine &)>;      // adds what the content needs

    // The text of an item, or the path of a .qml file below tests/.
    explicit Stage(const QString &content, QSize size = {900, 640}, const Prepare &prepare = {});
    ~Stage();
    static QUrl file(const QString &path);                  // below tests/
    QString toast();                                        // what the last one says

    QTemporaryDir folder;
    Preferences preferences;
    ScriptedAppearance appearance;
    ScriptedClipboard clipboard;
    Look look;
    std::unique_ptr<OwnQml> qml;
    QQmlEngine engine;
    std::unique_ptr<QQuickWindow> window;
    WindowDriver driver;
};
