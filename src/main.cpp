#include "screens/root/program.h"
#include "theme/fonts.h"

#include <QApplication>
#include <QStandardPaths>

int main(int argc, char *argv[])
{
    QCoreApplication::setApplicationName(QStringLiteral("kolta"));
    QApplication application(argc, argv);
    loadFonts();
    Program program(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
    program.openWindow();
    return application.exec();
}
