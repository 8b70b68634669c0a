#pragma once

#include "widgets/engine/look.h"
#include "window_driver.h"

#include <QQmlEngine>
#include <QTemporaryDir>

// A window of the program's kind with nothing behind it, for the shared elements. Warnings of QML fail the test.
class Stage
{
public:
    // The text of an item, or the path of a .qml file below tests/.
    explicit Stage(const QString &content, QSize size = {900, 640});
    ~Stage();

    QTemporaryDir folder;
    Preferences preferences;
    ScriptedAppearance appearance;
    Look look;
    QQmlEngine engine;
    std::unique_ptr<QQuickWindow> window;
    WindowDriver driver;
};
