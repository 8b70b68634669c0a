#include "screens/root/program.h"
#include "theme/fonts.h"

#include <QApplication>

int main(int argc, char *argv[])
{
    QCoreApplication::setApplicationName(QStringLiteral("kolta"));
    QApplication application(argc, argv);
    loadFonts();
    Program program(Machine::ofDesktop());
    program.openWindow();
    return application.exec();
}
