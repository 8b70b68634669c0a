#include "kit/window/program_window.h"

class ProgramTest : public QObject
{
    Q_OBJECT

private slots:
    void severalRunSideBySide()
    {
        ScriptedMachine night;
        Preferences(night.machine.folders.support + "/preferences.json").setString("app_theme_mode", "dark");
        ProgramWindow first, second({}, std::move(night));
        for (ProgramWindow *kolta : {&first, &second}) {
            const QQuickWindow &window = kolta->program.window();
            QCOMPARE(window.title(), "KOLTA");
            QCOMPARE(window.minimumSize(), QSize(380, 500));
            QVERIFY(window.flags() & Qt::FramelessWindowHint);
        }
        QCOMPARE(first.driver.picture("start-light").pixelColor(50, 300), QColor(0xF2, 0xF2, 0xF7));
        QCOMPARE(second.driver.picture("start-dark").pixelColor(50, 300), QColor(0x1A, 0x1A, 0x1E));
    }

    void titleBarMaximizes()
    {
        ProgramWindow kolta;
        kolta.driver.click("maximizeButton");
        QTRY_COMPARE(kolta.program.window().visibility(), QWindow::Maximized);
        kolta.driver.click("closeButton");
        QTRY_VERIFY(!kolta.program.window().isVisible());
    }
};

QTEST_MAIN(ProgramTest)
#include "program_test.moc"
