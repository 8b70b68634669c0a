#include "first_frame.h"

#include <QGuiApplication>
#include <QQmlApplicationEngine>

// The least that a program with Qt Quick can do: one coloured window.
int main(int argc, char *argv[])
{
    QGuiApplication application(argc, argv);
    QQmlApplicationEngine engine;
    engine.loadData("import QtQuick\nWindow { width: 1100; height: 720; visible: true; color: \"#1a1a1e\" }");
    endAtFirstFrame(*qobject_cast<QQuickWindow *>(engine.rootObjects().constFirst()));
    return application.exec();
}
