#include "kit/window/window_driver.h"
#include "screens/root/program.h"
#include "theme/fonts.h"

#include <QTemporaryDir>

class ProgramTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { loadFonts(); }

    void severalRunSideBySide()
    {
        const QTemporaryDir folders[2];
        Preferences(folders[1].filePath("preferences.json")).setString("app_theme_mode", "dark");
        Program first(folders[0].path()), second(folders[1].path());
        for (Program *program : {&first, &second}) {
            program->openWindow();
            QVERIFY(QTest::qWaitForWindowExposed(&program->window()));
            QCOMPARE(program->window().title(), "KOLTA");
            QCOMPARE(program->window().minimumSize(), QSize(380, 500));
            QVERIFY(program->window().flags() & Qt::FramelessWindowHint);
        }
        QCOMPARE(WindowDriver(first.window()).picture("start-light").pixelColor(50, 300), QColor(0xF2, 0xF2, 0xF7));
        QCOMPARE(WindowDriver(second.window()).picture("start-dark").pixelColor(50, 300), QColor(0x1A, 0x1A, 0x1E));
    }

    void titleBarMaximizes()
    {
        const QTemporaryDir folder;
        Program program(folder.path());
        program.openWindow();
        WindowDriver driver(program.window());
        driver.click("maximizeButton");
        QTRY_COMPARE(program.window().visibility(), QWindow::Maximized);
        driver.click("closeButton");
        QTRY_VERIFY(!program.window().isVisible());
    }
};

QTEST_MAIN(ProgramTest)
#include "program_test.moc"
