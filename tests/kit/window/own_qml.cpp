/*
 * Gives an engine copies of the Kolta QML files under addresses of their own. The constructor
 * writes the built-in tree to a temporary folder, adds that as an import path and installs itself
 * as interceptor. From then on intercept() leads built-in addresses of the module to the copies
 * and leaves others as they are.
 */
#include "own_qml.h"

#include <QDir>
#include <QDirIterator>
#include <QGuiApplication>
#include <QQmlEngine>

static const QString s_builtIn = ":/qt/qml/";

std::unique_ptr<OwnQml> OwnQml::whereNeeded(QQmlEngine &engine)
{
    constexpr bool isShared = QT_VERSION >= QT_VERSION_CHECK(6, 5, 0) && QT_VERSION < QT_VERSION_CHECK(6, 11, 0);
    return isShared && !QGuiApplication::topLevelWindows().isEmpty() ? std::make_unique<OwnQml>(engine) : nullptr;
}

OwnQml::OwnQml(QQmlEngine &engine)
{
    for (QDirIterator files(s_builtIn + "Kolta", QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        QFile file(files.next());
        // Cutting the prefix keeps the tree: ":/qt/qml/Kolta/Ui/A.qml" is copied to
        // "Kolta/Ui/A.qml" in the folder.
        QFile copy(m_folder.filePath(file.fileName().mid(s_builtIn.size())));
        if (!file.open(QIODevice::ReadOnly) || !QDir().mkpath(QFileInfo(copy).path()) || !copy.open(QIODevice::WriteOnly))
            qFatal("no copy of %s", qPrintable(file.fileName()));
        copy.write(file.readAll().replace("\nprefer ", "\n# "));        // which leads back to what is built in
    }
    engine.addImportPath(m_folder.path());
    engine.addUrlInterceptor(this);
}

QUrl OwnQml::intercept(const QUrl &url, DataType)
{
    const QString address = url.toString(), builtIn = "qrc" + s_builtIn + "Kolta/";
    return address.startsWith(builtIn) ? QUrl::fromLocalFile(m_folder.filePath("Kolta/" + address.mid(builtIn.size()))) : url;
}
